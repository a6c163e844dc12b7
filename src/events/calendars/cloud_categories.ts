import type { CalendarEvent } from '../model/calendar_event.ts';
import {
  defaultAccountId,
  defaultCategoryId,
  isBuiltInAccountId,
  ownerOfBuiltIn,
} from './built_in_calendars.ts';
import type { CalendarCategory } from './calendar_category.ts';

/** Whether the product's own cloud keeps the events of this calendar. */
export function isCloudSyncableCategory(category: CalendarCategory): boolean {
  if (!isBuiltInAccountId(category.accountId) || category.id === 'default_category_holiday') return false;
  return !isLocalStarterCategory(category) || isStarter(category);
}

/** Whether the cloud must be given the calendar itself before events in it. */
export function isMissingInCloud(category: CalendarCategory): boolean {
  if (isStarter(category) && isLocalStarterCategory(category)) return true;
  const isExtra = category.accountId === defaultAccountId && category.id !== defaultCategoryId;
  return isExtra && !/^\s*0*[1-9]\d*\s*$/.test(category.remoteId);
}

/** Whether the calendar was made for events whose own one was lost here. The cloud may know what it is called. */
export function isRecoveredCategory({ accountId, createdAt, remoteId }: CalendarCategory): boolean {
  return accountId === defaultAccountId && createdAt === null && remoteId.trim() === '';
}

/** Whether the event exists on this device only, or not yet elsewhere as it is here. */
export function isUnsyncedEvent({ remoteId, syncStatus }: CalendarEvent): boolean {
  return remoteId.trim() === '' || syncStatus !== 'synced';
}

/** Whether the calendar is on this device only, and nothing of it waits to be sent. */
export function isLocalStarterCategory({ remoteId, syncStatus }: CalendarCategory): boolean {
  return remoteId.trim() === '' && syncStatus === 'synced';
}

function isStarter({ id, accountId }: CalendarCategory): boolean {
  return accountId === defaultAccountId && ownerOfBuiltIn(id) === defaultAccountId;
}
