import type { RecordChange } from '../../app_state/effects.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import type { Destination } from '../../cloud/synced_kind.ts';
import { changesToTell } from '../../storage/item_edit.ts';
import type { CalendarAccountManager } from '../calendars/calendar_account_manager.ts';
import { isCloudSyncableCategory, isMissingInCloud } from '../calendars/cloud_categories.ts';
import type { CalendarEvent, EventFields } from '../model/calendar_event.ts';
import type { EventChange } from './event_edit.ts';
import { isVirtualEventItem } from './find_event.ts';

export type EventCalendars = Pick<CalendarAccountManager, 'findCalendarCategory' | 'findAccount'>;

/** Whether the product's own cloud keeps this event. */
export function shouldMarkNeedsCloudSync(calendars: EventCalendars, { categoryId }: CalendarEvent): boolean {
  const category = calendars.findCalendarCategory(categoryId);
  return category !== null && isCloudSyncableCategory(category);
}

/** Whether changes of this event are sent anywhere: to the cloud or to the server of its calendar. */
export function isQueueableEvent(calendars: EventCalendars, event: CalendarEvent): boolean {
  return !event.isDraft && !isVirtualEventItem(event) && isKeptElsewhere(calendars, event);
}

/** The marks that an event carries from a change until it has been sent. */
export function unsentMarks(calendars: EventCalendars, event: CalendarEvent): Changes<EventFields> {
  return {
    ...(isKeptElsewhere(calendars, event) && { syncStatus: 'pending' }),
    ...(shouldMarkNeedsCloudSync(calendars, event) && { needsCloudSync: true }),
  };
}

/**
 * Who else keeps the events of this calendar. Null when nobody does, or the calendar is gone. One that has become
 * read-only still has its server, which refuses what waits for it.
 */
export function destinationOfEvents(calendars: EventCalendars, categoryId: string): Destination | null {
  const category = calendars.findCalendarCategory(categoryId);
  if (!category) return null;
  if (isCloudSyncableCategory(category)) return 'cloud';
  const type = calendars.findAccount(category.accountId)?.type ?? 'local';
  return type === 'local' || type === 'subscription' ? null : type;
}

/**
 * Whether changes leave this device. What is set in an outside calendar that is read-only, such as reminders, stays
 * here.
 */
function isKeptElsewhere(calendars: EventCalendars, { categoryId }: CalendarEvent): boolean {
  const destination = destinationOfEvents(calendars, categoryId);
  const isWritable = calendars.findCalendarCategory(categoryId)?.isWritable === true;
  return destination === 'cloud' || (destination !== null && isWritable);
}

/** What the queue of outgoing changes is told. A calendar that the cloud does not have goes before its events. */
export function queuedChanges(
  calendars: EventCalendars,
  changes: readonly EventChange[],
): readonly RecordChange[] {
  const isSent = ({ before, after }: EventChange) => {
    const event = after ?? before;
    return event !== null && isQueueableEvent(calendars, event);
  };
  // An imported event may be known at the other side.
  const isKnown = ({ before, after }: EventChange) => before !== null || after?.remoteId.trim() !== '';
  const sent = changesToTell('event', changes.filter(isSent), isKnown);
  const categoryIds = new Set(sent.length > 0 ? changes.map(({ after }) => after?.categoryId ?? '') : []);
  const missing = [...categoryIds]
    .flatMap(id => calendars.findCalendarCategory(id) ?? [])
    .filter(isMissingInCloud);
  const created = missing.map(
    record => ({ kind: 'category', operation: 'create', id: record.id, record, previous: null }) as const,
  );
  return [...created, ...sent];
}
