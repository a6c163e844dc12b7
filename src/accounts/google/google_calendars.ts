import { FormatError } from '../../base/text/format_error.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import type { ListedCalendar } from '../sync/calendars_in_step.ts';
import { listGoogleItems } from './google_pages.ts';
import type { GoogleRequests } from './google_requests.ts';

export interface GoogleCalendarList {
  readonly calendars: readonly ListedCalendar[];
  /** The address of the user; empty when the list does not tell. */
  readonly email: string;
}

const prefix = 'google:';
const calendarListPath = '/calendar/v3/users/me/calendarList';

/** The id that Google has for a calendar. */
export function googleCalendarIdFromCategory(categoryId: string): string {
  // The ids of an earlier version are paths, since it came to Google by another way.
  const [, former] = /^\/caldav\/v2\/(.+)\/events\/?$/.exec(categoryId) ?? [];
  const encoded = categoryId.startsWith(prefix) ? categoryId.slice(prefix.length) : former;
  if (encoded === undefined) throw new FormatError('无效的 Google 日历分类 ID', categoryId);
  return decodeURIComponent(encoded);
}

/** The path to the events of a calendar, or to one of them. */
export function googleEventsUri(categoryId: string, eventId?: string): string {
  const calendar = encodeURIComponent(googleCalendarIdFromCategory(categoryId));
  const path = `/calendar/v3/calendars/${calendar}/events`;
  return eventId === undefined ? path : `${path}/${encodeURIComponent(eventId)}`;
}

/** What the user may do in a calendar, and how it reminds. */
export function readGoogleCalendar(
  requests: GoogleRequests,
  account: CalendarAccount,
  categoryId: string,
): Promise<JsonObject> {
  const path = `${calendarListPath}/${encodeURIComponent(googleCalendarIdFromCategory(categoryId))}`;
  return requests.read(account, { path }, '读取 Google 日历列表');
}

/** All calendars that the user sees at Google. */
export async function fetchGoogleCalendarList(
  requests: GoogleRequests,
  account: CalendarAccount,
): Promise<GoogleCalendarList> {
  const items = await listGoogleItems(page => {
    const request = { path: calendarListPath, parameters: { maxResults: '250', ...page } };
    return requests.read(account, request, '读取 Google 日历列表');
  });
  return {
    calendars: items.filter(({ id, deleted }) => id && deleted !== true).map(listedCalendar),
    email: textForm(items.find(({ primary }) => primary === true)?.id) ?? '',
  };
}

function listedCalendar(item: JsonObject): ListedCalendar {
  const { accessRole, backgroundColor } = item;
  const id = String(item.id);
  const names = [item.summaryOverride, item.summary].map(name => textForm(name)?.trim());
  const [, digits] = /^#([\da-f]{6})$/i.exec(textForm(backgroundColor) ?? '') ?? [];
  return {
    href: prefix + encodeURIComponent(id),
    displayName: names.find(Boolean) ?? id,
    ctag: '',
    writable: accessRole === 'owner' || accessRole === 'writer',
    color: digits ? Number.parseInt(`ff${digits}`, 16) : null,
  };
}
