import type { RecordChange } from '../../app_state/effects.ts';
import type { SyncOperationType } from '../../app_state/enumerations.ts';
import type { CalendarAccountManager } from '../calendars/calendar_account_manager.ts';
import { isCloudSyncableCategory, isMissingInCloud } from '../calendars/cloud_categories.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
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
  const category = calendars.findCalendarCategory(event.categoryId);
  if (event.isDraft || isVirtualEventItem(event) || !category) return false;
  if (isCloudSyncableCategory(category)) return true;
  const type = calendars.findAccount(category.accountId)?.type ?? 'local';
  return type !== 'local' && type !== 'subscription' && category.isWritable;
}

/** What the queue of outgoing changes is told. A calendar that the cloud does not have goes before its events. */
export function queuedChanges(
  calendars: EventCalendars,
  changes: readonly EventChange[],
): readonly RecordChange[] {
  const sent = changes.flatMap(({ before, after, sync }): RecordChange[] => {
    const record = after ?? before;
    if (!sync || !record || !isQueueableEvent(calendars, record)) return [];
    const operation = operationOf(before, after);
    return [{ kind: 'event', operation, record, ...(before && { previous: before }) }];
  });
  const categoryIds = new Set(sent.length > 0 ? changes.map(({ after }) => after?.categoryId ?? '') : []);
  const missing = [...categoryIds]
    .flatMap(id => calendars.findCalendarCategory(id) ?? [])
    .filter(isMissingInCloud);
  return [...missing.map(record => ({ kind: 'category', operation: 'create', record }) as const), ...sent];
}

function operationOf(before: CalendarEvent | null, after: CalendarEvent | null): SyncOperationType {
  if (!after) return 'delete';
  // An imported event may be known at the other side.
  return (before && !before.isDraft) || after.remoteId.trim() ? 'update' : 'create';
}
