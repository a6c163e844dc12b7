import type { RecordChange } from '../../app_state/effects.ts';
import type { SyncOperationType } from '../../app_state/enumerations.ts';
import type { CalendarAccountManager } from '../calendars/calendar_account_manager.ts';
import { isCloudSyncableCategory } from '../calendars/cloud_categories.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import type { EventChange } from './event_edit.ts';

export type EventCalendars = Pick<CalendarAccountManager, 'findCategory' | 'findAccount'>;

/** Whether the product's own cloud keeps this event. */
export function shouldMarkNeedsCloudSync(calendars: EventCalendars, { categoryId }: CalendarEvent): boolean {
  const category = calendars.findCategory(categoryId);
  return category !== null && isCloudSyncableCategory(category);
}

/** Whether changes of this event are sent anywhere: to the cloud or to the server of its calendar. */
export function isQueueableEvent(calendars: EventCalendars, event: CalendarEvent): boolean {
  const category = calendars.findCategory(event.categoryId);
  if (event.isDraft || !category) return false;
  if (isCloudSyncableCategory(category)) return true;
  const type = calendars.findAccount(category.accountId)?.type ?? 'local';
  return type !== 'local' && type !== 'subscription' && category.isWritable;
}

/** What the queue of outgoing changes is told. */
export function queuedChange(
  calendars: EventCalendars,
  { before, after, sync }: EventChange,
): readonly RecordChange[] {
  const record = after ?? before;
  if (!sync || !record || !isQueueableEvent(calendars, record)) return [];
  const operation = operationOf(before, after);
  return [{ kind: 'event', operation, record, ...(before && { previous: before }) }];
}

function operationOf(before: CalendarEvent | null, after: CalendarEvent | null): SyncOperationType {
  if (!after) return 'delete';
  // An imported event may be known at the other side.
  return (before && !before.isDraft) || after.remoteId.trim() ? 'update' : 'create';
}
