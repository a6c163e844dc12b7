import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { EventReminder } from '../../events/model/event_reminder.ts';
import { exDatesWith } from '../../events/series/exclusion_dates.ts';
import { subscriptionEventSnapshot } from '../subscriptions/subscription_identity.ts';
import type { Merge, MergedEvent } from './merged_events.ts';
import type { RefusedChanges } from './refused_changes.ts';
import { withServerFields } from './with_server_fields.ts';

interface MergeNeeds {
  readonly newEvent: (fetched: CalendarEvent) => CalendarEvent;
  readonly usualReminders: (allDay: boolean) => readonly EventReminder[];
  readonly refused: RefusedChanges;
  /** Whether it was deleted here, or is there already without a name of its server's. */
  readonly isKnownOtherwise: (fetched: CalendarEvent) => boolean;
  /** Of a series the day that it stands for. */
  readonly dayOf: (event: CalendarEvent) => string;
  /** What the server says, with what it has no words for. */
  readonly settle?: ((fetched: CalendarEvent, known: CalendarEvent) => CalendarEvent) | undefined;
}

/** What brings an event, or a series and its changed days, in step with their server. What the app alone knows stays. */
export function mergeFamily(
  category: CalendarCategory,
  stored: readonly CalendarEvent[],
  events: readonly CalendarEvent[],
  needs: MergeNeeds,
): Merge {
  const { newEvent, usualReminders, refused, isKnownOtherwise, dayOf, settle } = needs;
  const left = [...stored];
  const waitingDays = stored.flatMap(({ id, recurrenceIdDate }) =>
    recurrenceIdDate && refused.has(id) ? recurrenceIdDate : [],
  );
  const saved = events.flatMap((event): readonly MergedEvent[] => {
    const at = left.findIndex(one => isSameUid(one, event) && dayOf(one) === dayOf(event));
    const [known] = at < 0 ? [] : left.splice(at, 1);
    if (!known && isKnownOtherwise(event)) return [];
    const fetched = event.copyWith({
      ...(category.subscriptionReminderMode === 'cvDefault' && { reminders: usualReminders(event.allDay) }),
      ...(event.recurrence && waitingDays.length > 0 && { exDates: exDatesWith(event, ...waitingDays) }),
    });
    const there = withServerFields(
      known ?? newEvent(event),
      known && settle ? settle(fetched, known) : fetched,
    );
    const next = known ? refused.over(known, there) : there;
    if (!next) return [];
    const isChanged = !known || subscriptionEventSnapshot(known) !== subscriptionEventSnapshot(next);
    return isChanged || namesOf(known) !== namesOf(next) ? [{ event: next, isChanged }] : [];
  });
  return { saved, deletedIds: left.flatMap(({ id }) => (refused.has(id) ? [] : id)) };
}

function isSameUid({ icsUid }: CalendarEvent, event: CalendarEvent): boolean {
  return icsUid === event.icsUid || icsUid === '';
}

function namesOf({ remoteId, etag, googleSyncedRecurrenceFingerprint }: CalendarEvent): string {
  return [remoteId, etag, googleSyncedRecurrenceFingerprint].join(' ');
}
