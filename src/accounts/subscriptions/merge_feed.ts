import { inTurns } from '../../base/async/in_turns.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { FetchedCalendar } from '../../events/calendars/calendar_subscriptions.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { EventReminder } from '../../events/model/event_reminder.ts';
import { inStep } from '../../events/model/sync_record.ts';
import { exDatesWith } from '../../events/series/exclusion_dates.ts';
import { subscriptionEventIdentity, subscriptionEventSnapshot } from './subscription_identity.ts';

/** The reminders that the app gives an event when its feed does not decide. */
type UsualReminders = (allDay: boolean) => readonly EventReminder[];

interface FeedChanges {
  /** New events, and those that differ from what is stored. */
  readonly saved: readonly CalendarEvent[];
  readonly deletedIds: readonly string[];
}

/** The changes that bring a calendar in step with its feed. Reminders that the user has set here stay. */
export async function mergeFeed(
  category: CalendarCategory,
  stored: readonly CalendarEvent[],
  { events, isWhole }: FetchedCalendar,
  usualReminders: UsualReminders,
): Promise<FeedChanges> {
  const known = new Map<string, CalendarEvent>();
  for (const event of stored.toReversed()) known.set(event.remoteId.trim(), event);

  const next = new Map<string, CalendarEvent>();
  await inTurns(events, event => {
    const remoteId = subscriptionEventIdentity(category, event);
    const previous = known.get(remoteId);
    const reminders = previous?.hasLocalReminderOverride
      ? previous.reminders
      : category.subscriptionReminderMode === 'cvDefault'
        ? usualReminders(event.allDay)
        : event.reminders;
    const changed = event.copyWith({
      id: previous?.id,
      remoteId,
      categoryId: category.id,
      reminders: reminders?.length ? reminders : null,
      hasLocalReminderOverride: previous?.hasLocalReminderOverride,
      // The days that were changed alone may stand in the part that is missing.
      exDates:
        isWhole || !event.recurrence || !previous?.exDates
          ? undefined
          : exDatesWith(event, ...previous.exDates),
      ...inStep,
    });
    next.set(remoteId, changed);
  });

  const saved: CalendarEvent[] = [];
  await inTurns(next, ([remoteId, event]) => {
    const previous = known.get(remoteId);
    const isSame = previous && subscriptionEventSnapshot(previous) === subscriptionEventSnapshot(event);
    if (!isSame) saved.push(event);
  });
  const isGone = ({ id, remoteId }: CalendarEvent) => next.get(remoteId.trim())?.id !== id;
  return { saved, deletedIds: isWhole ? stored.filter(isGone).map(({ id }) => id) : [] };
}
