import { xmlTag, xmlText } from '../../base/xml/write_xml.ts';
import { isDingTalkServer } from '../../exchange/ics/write/organizer.ts';
import { HttpError } from '../../platform/http.ts';
import { addressKey, decoded } from './addresses.ts';
import { askServer, DavStatusError, davTag } from './ask_server.ts';
import type { CalDavHttp } from './caldav_http.ts';
import type { Credentials } from './digest.ts';
import type { DavResource, Multistatus } from './multistatus.ts';

/** A calendar, and who asks for what is in it. */
export interface CalendarQuestion {
  readonly http: CalDavHttp;
  readonly account: Credentials;
  /** The address of the calendar. */
  readonly address: string;
}

/** A span of time in UTC, such as "20260301T000000Z" for its start. */
export interface TimeWindow {
  readonly start: string;
  readonly end: string;
}

const etag = xmlTag('d:getetag');
const calendarData = xmlTag('c:calendar-data', { 'content-type': 'text/calendar', version: '2.0' });

/**
 * Asks for all files with events, and their etags. Where the server can tell that in neither of two ways, it is asked
 * for those of some days.
 */
export async function requestEventList(asked: CalendarQuestion, otherwise: TimeWindow): Promise<Multistatus> {
  const questions = [() => requestEvents(asked), () => requestWholeList(asked)];
  for (const ask of questions) {
    try {
      return await ask();
    } catch (error) {
      const isFinal = error instanceof DavStatusError ? error.status === 401 : !isTimeout(error);
      if (isFinal) throw error;
      console.warn(`requestEventList: ${error}`);
    }
  }
  return { ...(await requestEventsOfDays(asked, otherwise)), isWhole: false };
}

export function requestEventsOfDays(asked: CalendarQuestion, days: TimeWindow): Promise<Multistatus> {
  return requestEvents(asked, xmlTag('c:time-range', { ...days }));
}

function requestEvents(asked: CalendarQuestion, condition = ''): Promise<Multistatus> {
  return askCalendar(
    asked,
    davTag('c:calendar-query', xmlTag('d:prop', {}, etag), eventFilter(condition)),
    1,
  );
}

/**
 * What the server has of these files: their etags, with `withText` also their `calendar-data`. One that is gone has the
 * status 404. Servers answer some hundred at once.
 */
export async function requestEventData(
  asked: CalendarQuestion,
  hrefs: readonly string[],
  { withText }: { readonly withText: boolean },
): Promise<readonly DavResource[]> {
  const isDingTalk = isDingTalkServer(asked.address);
  // DingTalk lists events without the ".ics" under which it has them.
  const spelled = hrefs.flatMap(href =>
    isDingTalk && !/\.ics$|[?#]/i.test(href) ? [href, `${href}.ics`] : href,
  );
  const properties = withText ? [etag, calendarData] : [etag];
  const names = spelled.map(href => xmlTag('d:href', {}, xmlText(href)));
  const body = davTag('c:calendar-multiget', xmlTag('d:prop', {}, ...properties), ...names);
  const { resources } = await askCalendar(asked, body);
  if (!isDingTalk || !withText) return resources;

  const told = resources.filter(resource => resource.text('calendar-data') !== '');
  const isTold = new Set(told.map(({ url }) => addressKey(url, asked.address)));
  for (const href of hrefs) {
    if (!isTold.has(addressKey(href, asked.address)))
      told.push(...(await requestEventDataByUid(asked, href)));
  }
  return told;
}

/**
 * Asks by uid for an event that a server has listed and does not find by its address: most files are named after their
 * uid.
 */
async function requestEventDataByUid(asked: CalendarQuestion, href: string): Promise<readonly DavResource[]> {
  const uid = decoded(href.split(/[?#]/, 1)[0]?.split('/').filter(Boolean).at(-1) ?? '').replace(
    /\.ics$/i,
    '',
  );
  const match = xmlTag('c:text-match', { collation: 'i;octet' }, xmlText(uid));
  const filter = eventFilter(xmlTag('c:prop-filter', { name: 'UID' }, match));
  const body = davTag('c:calendar-query', xmlTag('d:prop', {}, etag, calendarData), filter);
  const { resources } = await askCalendar(asked, body, 1);
  return resources.filter(resource => resource.text('calendar-data').includes(`UID:${uid}`));
}

/** Asks for all that is in the calendar, where the server cannot search. */
async function requestWholeList(asked: CalendarQuestion): Promise<Multistatus> {
  const body = davTag(
    'd:sync-collection',
    xmlTag('d:sync-token'),
    xmlTag('d:sync-level', {}, '1'),
    xmlTag('d:prop', {}, etag),
  );
  const { resources, isWhole } = await askCalendar(asked, body, 1);
  const own = addressKey(asked.address, asked.address);
  return { resources: resources.filter(({ url }) => addressKey(url, asked.address) !== own), isWhole };
}

function askCalendar(
  { http, account, address }: CalendarQuestion,
  body: string,
  depth?: 1,
): Promise<Multistatus> {
  return askServer(http, account, { method: 'REPORT', url: address, body, ...(depth && { depth }) });
}

function eventFilter(condition: string): string {
  const events = xmlTag('c:comp-filter', { name: 'VEVENT' }, condition);
  return xmlTag('c:filter', {}, xmlTag('c:comp-filter', { name: 'VCALENDAR' }, events));
}

function isTimeout(error: unknown): boolean {
  return error instanceof HttpError && error.kind === 'timeout';
}
