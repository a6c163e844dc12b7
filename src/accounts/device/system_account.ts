import { CalendarAccount } from '../../events/calendars/calendar_account.ts';

/** The one account of the device. */
export const systemAccount = new CalendarAccount({ id: 'system', type: 'system', displayName: '系统日历' });
