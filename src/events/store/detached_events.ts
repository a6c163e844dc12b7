import { noEffects } from '../../app_state/effects.ts';
import { noUsageEvents } from '../../app_state/usage_events.ts';
import type { Clock } from '../../base/time/clock.ts';
import { DayChanges } from '../../storage/day_changes.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { EventManager } from './event_manager.ts';
import type { EventCalendars } from './queueable_events.ts';

/** Events that a screen only shows or tries out: a file before its import, proposals. None is stored or sent. */
export class DetachedEvents extends EventManager {
  readonly changes: DayChanges;

  constructor(calendars: EventCalendars, clock: Clock) {
    const changes = new DayChanges(clock);
    super({ storage: null, changes, calendars, clock, effects: noEffects, usage: noUsageEvents });
    this.changes = changes;
  }

  replaceAll(events: readonly CalendarEvent[]): void {
    for (const { id } of this.events) this.updateIndex(id, null);
    for (const event of events) this.updateIndex(event.id, event);
    this.changes.report();
  }
}
