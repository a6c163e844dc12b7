import { FormatError } from '../../base/text/format_error.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import type { EventReminder } from '../../events/model/event_reminder.ts';
import { googleEventsUri } from './google_calendars.ts';
import { parseGoogleReminderOverrides } from './google_reminders.ts';
import type { GoogleRequests } from './google_requests.ts';
import { decodeGoogleJson } from './google_requests.ts';

export interface GoogleEventsListing {
  readonly items: readonly JsonObject[];
  /** Whether this is all of the calendar, not only what has changed since the last time. */
  readonly isFullSync: boolean;
  /** The place where the next changes begin. */
  readonly nextSyncToken: string;
  readonly defaultReminders: readonly EventReminder[];
  /** The zone in which the times of the calendar are told. */
  readonly timeZone: string | null;
}

interface ListOptions {
  /** Where the last changes ended. Null: all is listed. */
  readonly syncToken: string | null;
  /** Whether an event is stored as it is there. */
  readonly isKnown: (item: JsonObject) => boolean;
}

/**
 * Lists what has changed since the last time. A series comes apart from its changed days: where there is one, all is
 * listed.
 */
export async function listGoogleEvents(
  requests: GoogleRequests,
  account: CalendarAccount,
  categoryId: string,
  { syncToken, isKnown }: ListOptions,
): Promise<GoogleEventsListing> {
  const list = (token: string | null) => readPages(requests, account, categoryId, token);
  const changes = syncToken ? await list(syncToken) : null;
  const news = changes?.items.filter(item => !isKnown(item));
  if (changes && !news?.some(concernsSeries)) return { ...changes, items: news ?? [] };
  const all = await list(null);
  if (!all) throw new FormatError('Google 日程响应缺少增量同步游标');
  return all;
}

/** Reads all pages of a list. Null when the service has forgotten where the last changes ended. */
async function readPages(
  requests: GoogleRequests,
  account: CalendarAccount,
  categoryId: string,
  syncToken: string | null,
): Promise<GoogleEventsListing | null> {
  const items: JsonObject[] = [];
  const seen = new Set<string>();
  let pageToken: string | null = null;
  let page: JsonObject;
  let nextSyncToken = '';
  let defaultReminders: readonly EventReminder[] = [];
  do {
    const parameters = {
      maxResults: '2500',
      singleEvents: 'false',
      showDeleted: 'true',
      syncToken: syncToken ?? undefined,
      pageToken: pageToken ?? undefined,
    };
    const path = googleEventsUri(categoryId);
    const response = await requests.googleCalendarRequest(account, { path, parameters });
    if (response.status === 410 && syncToken) return null;
    page = decodeGoogleJson(response, '读取 Google 日程');
    items.push(...(readList(page.items) ?? []).filter(isJsonObject));
    if (page.defaultReminders) defaultReminders = parseGoogleReminderOverrides(page.defaultReminders);
    nextSyncToken = textForm(page.nextSyncToken) ?? nextSyncToken;
    pageToken = textForm(page.nextPageToken);
    if (pageToken && seen.has(pageToken)) throw new FormatError('Google 日程分页重复');
    if (pageToken) seen.add(pageToken);
  } while (pageToken);
  if (!nextSyncToken) throw new FormatError('Google 日程响应缺少增量同步游标');
  const timeZone = textForm(page.timeZone);
  return { items, isFullSync: !syncToken, nextSyncToken, defaultReminders, timeZone };
}

function concernsSeries(item: JsonObject): boolean {
  return 'recurringEventId' in item || 'recurrence' in item || item.status === 'cancelled';
}
