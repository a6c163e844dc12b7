import { SqliteDatabases } from '../../host/device/sqlite_databases.ts';
import { noEffects } from '../../src/app_state/effects.ts';
import { noUsageEvents } from '../../src/app_state/usage_events.ts';
import { SystemClock } from '../../src/base/time/clock.ts';
import type { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { DayChanges } from '../../src/events/store/day_changes.ts';
import { EventDatabase } from '../../src/events/store/event_database.ts';
import { EventManager } from '../../src/events/store/event_manager.ts';

/** Puts events into a data folder. An open window shows them once it is loaded again. */
export async function addEvents(dataDir: string, events: readonly CalendarEvent[]): Promise<void> {
  const manager = new EventManager({
    changes: new DayChanges(new SystemClock()),
    storage: new EventDatabase(new SqliteDatabases(dataDir)),
    calendars: { findCalendarCategory: () => null, findAccount: () => null },
    clock: new SystemClock(),
    effects: noEffects,
    usage: noUsageEvents,
  });
  await manager.load();
  await manager.addEventList(events, { sync: false });
  await manager.finishWrites();
}
