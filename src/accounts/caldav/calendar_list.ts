import { xmlTag } from '../../base/xml/write_xml.ts';
import type { ListedCalendar } from '../sync/calendars_in_step.ts';
import { decoded } from './addresses.ts';
import { askServer, davTag } from './ask_server.ts';
import type { CalDavHttp } from './caldav_http.ts';
import type { Credentials } from './digest.ts';
import { children, type DavResource } from './multistatus.ts';

interface CalendarList {
  readonly calendars: readonly ListedCalendar[];
  /** The whole addresses of all that the server has named, whatever it is. Null: it has more than it told. */
  readonly addresses: readonly string[] | null;
}

const question = davTag(
  'd:propfind',
  xmlTag(
    'd:prop',
    {},
    ...['s:getctag', 'd:resourcetype', 'd:displayname', 'c:supported-calendar-component-set'].map(name =>
      xmlTag(name),
    ),
    // Servers know the colour by one name or the other.
    ...['a:calendar-color', 'c:calendar-color', 'd:current-user-privilege-set'].map(name => xmlTag(name)),
  ),
);

/** The calendars that hold events, in the order of the server. */
export async function listCalDavCalendars(
  http: CalDavHttp,
  homeSet: string,
  account: Credentials,
): Promise<CalendarList> {
  const asked = { method: 'PROPFIND', url: homeSet, depth: 1, body: question } as const;
  const { resources, isWhole } = await askServer(http, account, asked);
  return {
    calendars: resources.filter(holdsEvents).map(parseCalendarCollection),
    addresses: isWhole ? resources.map(({ url }) => url) : null,
  };
}

function holdsEvents(resource: DavResource): boolean {
  const type = resource.property('resourcetype');
  if (!type || children(type, 'calendar').length === 0 || children(type, 'principal').length > 0)
    return false;
  const components = resource.property('supported-calendar-component-set')?.elements('comp') ?? [];
  const names = components.flatMap(component => component.attribute('name')?.toUpperCase() ?? []);
  return names.length === 0 || names.includes('VEVENT');
}

function parseCalendarCollection(resource: DavResource): ListedCalendar {
  const rights = resource.property('current-user-privilege-set')?.elements('privilege');
  const mayWrite = ['write', 'all'];
  return {
    href: resource.url,
    displayName: nameOf(resource),
    ctag: resource.text('getctag'),
    writable: rights?.some(right => mayWrite.some(name => children(right, name).length > 0)) ?? true,
    color: parseCalendarColor(resource.text('calendar-color')),
  };
}

/** The name of a calendar. One without a name, or with its own path as one, is called as the last part of that path. */
function nameOf(resource: DavResource): string {
  const name = resource.text('displayname');
  const path = decoded(new URL(resource.url).pathname).split('/').filter(Boolean);
  return name === '' || name === path.join('/') ? (path.at(-1) ?? name) : name;
}

/** Reads a colour: "#rgb", "#rrggbb" or "#rrggbbaa". Null for anything else. */
export function parseCalendarColor(text: string): number | null {
  const [, digits = ''] = /^#?([\da-f]+)$/i.exec(text.trim()) ?? [];
  if (digits.length === 3) return Number.parseInt(`ff${digits.replace(/./g, '$&$&')}`, 16);
  if (digits.length === 6) return Number.parseInt(`ff${digits}`, 16);
  return digits.length === 8 ? Number.parseInt(digits.slice(6) + digits.slice(0, 6), 16) : null;
}
