import type { CalendarAccountManager } from '../../events/calendars/calendar_account_manager.ts';
import type { ListedCalendar } from '../sync/calendars_in_step.ts';
import { addressKey, calendarAddress, decoded, pathOf } from './addresses.ts';

/**
 * The key that a calendar here and the same one in the server's list have in common: its path. The host may change, as
 * where a service spreads its users over several.
 */
export function calendarKey(href: string): string {
  return decoded(pathOf(href)).replace(/\/+$/, '');
}

/** The id of a new calendar: its path, or its whole address where another server has a calendar of the same path. */
export function idOfNewCalendar(
  { href }: ListedCalendar,
  calendars: Pick<CalendarAccountManager, 'findAccount' | 'findCalendarCategory'>,
): string {
  const path = pathOf(href);
  const other = calendars.findCalendarCategory(path);
  const owner = other && calendars.findAccount(other.accountId);
  return !owner || addressKey(calendarAddress(owner, other), href) === addressKey(href, href) ? path : href;
}
