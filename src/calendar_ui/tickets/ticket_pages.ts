/*
 * Keys under which the two ticket pages are registered and opened.
 */
import { PageKey } from '../../app_state/page_opener.ts';

/** 抢票日历 */
export const ticketCalendarPageKey = new PageKey('ticket_calendar');
export const ticketSettingsPageKey = new PageKey('ticket_settings');
