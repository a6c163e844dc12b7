import { ServiceKey, type Services } from '../../app_state/services.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import {
  type CalendarAccountManager,
  calendarAccountManagerKey,
} from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { EventEdit } from '../../events/store/event_edit.ts';
import { type EventManager, eventManagerKey } from '../../events/store/event_manager.ts';

export interface MergedEvent {
  readonly event: CalendarEvent;
  /** Whether the user has something else to see. */
  readonly isChanged: boolean;
}

/** The changes that bring stored events in step with their server. */
export interface Merge {
  /** New and changed events, without those that are stored as they are. */
  readonly saved: readonly MergedEvent[];
  readonly deletedIds: readonly string[];
}

/**
 * Stores what was fetched. An event that another program has put into another calendar of its account is gone in one and
 * new in the other, whichever is fetched first: what the user has set here alone goes along.
 */
export class MergedEvents {
  private readonly gone = new Map<string, CalendarEvent>();

  constructor(
    private readonly events: Pick<EventManager, 'eventsOfCategory' | 'findStored'>,
    private readonly calendars: Pick<CalendarAccountManager, 'findAccount'>,
  ) {}

  /** Gives what an event begins with that is new in this calendar. */
  newEventsOf({ id, accountId }: CalendarCategory): (fetched: CalendarEvent) => CalendarEvent {
    const others = this.calendars.findAccount(accountId)?.calendars.filter(other => other.id !== id) ?? [];
    const there = others.flatMap(other => this.events.eventsOfCategory(other.id));
    const known = new Map(there.filter(hasOwnFields).map(event => [nameOf(accountId, event), event]));
    return fetched => {
      const name = nameOf(accountId, fetched);
      const { star, color, reminders, hasLocalReminderOverride } =
        known.get(name) ?? this.gone.get(name) ?? {};
      return new CalendarEvent({ categoryId: id, star, color, reminders, hasLocalReminderOverride });
    };
  }

  async store(edit: EventEdit, { accountId }: CalendarCategory, { saved, deletedIds }: Merge): Promise<void> {
    await inTurns(saved, ({ event, isChanged }) => edit.addEvent(event, { sync: false, touch: isChanged }));
    for (const id of deletedIds) {
      const event = this.events.findStored(id);
      if (event && hasOwnFields(event)) this.gone.set(nameOf(accountId, event), event);
      edit.deleteEvent(id, { sync: false });
    }
  }
}

function hasOwnFields({ icsUid, star, color, hasLocalReminderOverride }: CalendarEvent): boolean {
  return icsUid !== '' && (star || color !== null || hasLocalReminderOverride);
}

/** Names a series, or one of its days, in the same way in all calendars of an account. */
function nameOf(accountId: string, { icsUid, recurrenceId, recurrenceIdDate }: CalendarEvent): string {
  return `${accountId} ${icsUid} ${recurrenceIdDate?.formatDateKey() ?? recurrenceId}`;
}

const mergedEventsKey = new ServiceKey<MergedEvents>('mergedEvents');

/** The instance for all accounts, made for the first that is fetched. */
export function mergedEventsOf(services: Services): MergedEvents {
  const known = services.find(mergedEventsKey);
  if (known) return known;
  const merged = new MergedEvents(services.get(eventManagerKey), services.get(calendarAccountManagerKey));
  services.provide(mergedEventsKey, merged);
  return merged;
}
