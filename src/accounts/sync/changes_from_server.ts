import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { subscriptionEventSnapshot } from '../subscriptions/subscription_identity.ts';
import type { Merge, MergedEvent } from './merged_events.ts';
import { withServerFields } from './with_server_fields.ts';

interface MergeNeeds {
  readonly newEvent: (fetched: CalendarEvent) => CalendarEvent;
  /** The day of a series that an event stands for. */
  readonly dayOf: (event: CalendarEvent) => string;
  /** What the server says, completed by what it has no words for. */
  readonly settle?: ((fetched: CalendarEvent, known: CalendarEvent) => CalendarEvent) | undefined;
}

/**
 * The changes that bring an event, or a series and its changed days, in step with their server. What the app alone
 * knows stays.
 */
export function changesFromServer(
  stored: readonly CalendarEvent[],
  events: readonly CalendarEvent[],
  { newEvent, dayOf, settle }: MergeNeeds,
): Merge {
  const left = [...stored];
  const saved = events.flatMap((event): readonly MergedEvent[] => {
    const at = left.findIndex(one => isSameUid(one, event) && dayOf(one) === dayOf(event));
    const [known] = at < 0 ? [] : left.splice(at, 1);
    const next = withServerFields(known ?? newEvent(event), known && settle ? settle(event, known) : event);
    const isChanged = !known || subscriptionEventSnapshot(known) !== subscriptionEventSnapshot(next);
    return isChanged || namesOf(known) !== namesOf(next) ? [{ event: next, isChanged }] : [];
  });
  return { saved, deletedIds: left.map(({ id }) => id) };
}

function isSameUid({ icsUid }: CalendarEvent, event: CalendarEvent): boolean {
  return icsUid === event.icsUid || icsUid === '';
}

function namesOf({ remoteId, etag, googleSyncedRecurrenceFingerprint }: CalendarEvent): string {
  return [remoteId, etag, googleSyncedRecurrenceFingerprint].join(' ');
}
