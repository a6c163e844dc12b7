import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { calendarAddress, isTrustedFrom, pathOf } from '../caldav/addresses.ts';
import { calendarKey } from '../caldav/calendar_names.ts';
import { googleCalendarIdFromCategory } from '../google/google_calendars.ts';

const googleFolder = /^\/caldav\/v2\/.+\/events\/?$/;

/** Whether the user sees the calendar at this address already, by an account or a subscription of the app's own. */
export function isLinkedHere(accounts: readonly CalendarAccount[], address: string): boolean {
  if (!URL.canParse(address)) return false;
  return accounts.some(account => account.calendars.some(category => isAt(address, account, category)));
}

function isAt(address: string, account: CalendarAccount, category: CalendarCategory): boolean {
  switch (account.type) {
    case 'google': {
      const path = pathOf(address);
      if (!googleFolder.test(path)) return false;
      return googleCalendarIdFromCategory(path) === googleCalendarIdFromCategory(category.id);
    }
    case 'caldav':
      return isSameCalendar(address, calendarAddress(account, category));
    case 'subscription':
      return URL.canParse(category.calendarUrl) && isSameCalendar(address, category.calendarUrl);
    default:
      return false;
  }
}

/** Whether two addresses lead to the same calendar. A service may spread its users over several hosts. */
function isSameCalendar(one: string, other: string): boolean {
  const [from, to] = [one, other].map(address => new URL(address.replace(/^webcal:/i, 'https:')));
  return (
    from !== undefined &&
    to !== undefined &&
    isTrustedFrom(from, to) &&
    calendarKey(from.href) === calendarKey(to.href)
  );
}
