import type { CalendarAccountManager } from '../../events/calendars/calendar_account_manager.ts';
import type { ListedCalendar } from '../sync/calendars_in_step.ts';
import { addressKey, calendarAddress, decoded, pathOf } from './addresses.ts';

/**
 * By which a calendar here and one of the server's list are the same: its path. The host may change, as where a service
 * spreads its users over several.
 */
export function calendarKey(href: string): string {
  return decoded(pathOf(href)).replace(/\/+$/, '');
}

/** Its path; where another server has a calendar of the same path, its whole address. */
export function idOfNewCalendar(
  { href }: ListedCalendar,
  calendars: Pick<CalendarAccountManager, 'findAccount' | 'findCalendarCategory'>,
): string {
  const path = pathOf(href);
  const other = calendars.findCalendarCategory(path);
  const owner = other && calendars.findAccount(other.accountId);
  return !owner || addressKey(calendarAddress(owner, other), href) === addressKey(href, href) ? path : href;
}
