import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { EventReminder } from '../../events/model/event_reminder.ts';
import {
  hasComponentMarker,
  icsComponentIdentity,
  stripComponentMarker,
} from '../../exchange/ics/write/component_identity.ts';
import { subscriptionEventSnapshot } from '../subscriptions/subscription_identity.ts';
import type { Merge, MergedEvent } from './merged_events.ts';
import { withServerFields } from './with_server_fields.ts';

/** A file of a calendar server: an event, or a series with the days that were changed alone. */
export interface CalendarFile {
  readonly href: string;
  readonly etag: string;
  readonly events: readonly CalendarEvent[];
}

interface MergeNeeds {
  readonly newEvent: (fetched: CalendarEvent) => CalendarEvent;
  readonly usualReminders: (allDay: boolean) => readonly EventReminder[];
}

/** What brings the events of one file in step with it. What the app alone knows of them stays. */
export function mergeFile(
  category: CalendarCategory,
  stored: readonly CalendarEvent[],
  { href: listed, etag, events }: CalendarFile,
  { newEvent, usualReminders }: MergeNeeds,
): Merge {
  const href = stripComponentMarker(stored[0]?.remoteId ?? '') || listed;
  const isAlone = events.length === 1 && events[0]?.recurrenceId === '';
  const left = [...stored];
  const saved = events.flatMap((event, position): readonly MergedEvent[] => {
    const at = left.findIndex(one => isSamePart(one, event));
    const [known] = at < 0 ? [] : left.splice(at, 1);
    const reminders =
      category.subscriptionReminderMode === 'cvDefault' ? usualReminders(event.allDay) : event.reminders;
    const next = withServerFields(
      known ?? newEvent(event),
      event.copyWith({
        remoteId: isAlone ? href : icsComponentIdentity(href, event, position),
        etag,
        reminders: reminders?.length ? reminders : null,
      }),
    );
    const isChanged = !known || subscriptionEventSnapshot(known) !== subscriptionEventSnapshot(next);
    const isStored = !isChanged && known.remoteId === next.remoteId && known.etag === etag;
    return isStored ? [] : [{ event: next, isChanged }];
  });
  return { saved, deletedIds: left.map(({ id }) => id) };
}

/** The series itself, or the same day of it: servers may write its time in another way. */
function isSamePart(stored: CalendarEvent, event: CalendarEvent): boolean {
  const isSameUid = stored.icsUid === event.icsUid || stored.icsUid === '';
  // A changed day that has lost its series stands alone since it was sent.
  const isAlone = !hasComponentMarker(stored.remoteId);
  return isSameUid && (isAlone ? '' : dayOf(stored)) === dayOf(event);
}

function dayOf({ recurrenceId, recurrenceIdDate }: CalendarEvent): string {
  return recurrenceIdDate?.formatDateKey() ?? recurrenceId;
}
