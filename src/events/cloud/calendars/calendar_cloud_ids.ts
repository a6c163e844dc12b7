import { parseInteger } from '../../../base/text/stored_values.ts';
import { isBuiltInAccountId } from '../../calendars/built_in_calendars.ts';
import type { CalendarAccountManager } from '../../calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../calendars/calendar_category.ts';

// Events name their calendar by the service's id, which is the same on all devices.

/** The service's id of a calendar; 0 when the cloud does not have it. */
export function cloudIdOfCalendar(
  calendars: Pick<CalendarAccountManager, 'findCalendarCategory'>,
  categoryId: string,
): number {
  const category = calendars.findCalendarCategory(categoryId);
  return category && isBuiltInAccountId(category.accountId)
    ? Math.max(parseInteger(category.remoteId) ?? 0, 0)
    : 0;
}

/** The calendar with this id of the service. Null when it is not here, or not yet. */
export function calendarOfCloudId(
  calendars: Pick<CalendarAccountManager, 'allCalendarCategories'>,
  cloudId: number,
): CalendarCategory | null {
  const isMeant = ({ accountId, remoteId }: CalendarCategory) =>
    isBuiltInAccountId(accountId) && parseInteger(remoteId) === cloudId;
  return (cloudId > 0 && calendars.allCalendarCategories.find(isMeant)) || null;
}

/** Whether the user has deleted the calendar here: its events do not come back then. */
export function isDeletedCloudCalendar(
  { deletedCategories }: Pick<CalendarAccountManager, 'deletedCategories'>,
  cloudId: number,
): boolean {
  return cloudId > 0 && deletedCategories.isDeletedRemoteId(`${cloudId}`);
}
