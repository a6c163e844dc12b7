import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import { isDingTalkServer } from '../../exchange/ics/write/organizer.ts';

/** Domains below which each name belongs to somebody else. */
const sharedDomain = /^(?:ac|co|com|edu|gov|mil|ne|net|or|org|[a-z]{2})\.[a-z]{2}$/;

/** What the user has typed, as an address of the web. Name and password stand elsewhere, never in it. */
export function serverAddress(typed: string): string {
  const text = typed.trim();
  const { origin, pathname } = new URL(/^https?:\/\//i.test(text) ? text : `https://${text}`);
  return origin + pathname.replace(/\/$/, '');
}

/**
 * Whether a password may follow from one address to another: never from https to http, and to another host only where
 * it belongs to the same owner.
 */
export function isTrustedFrom(from: URL, to: URL): boolean {
  if (to.protocol !== 'https:' && to.protocol !== from.protocol) return false;
  return to.hostname === from.hostname || ownerOf(to.hostname) === ownerOf(from.hostname);
}

function ownerOf(host: string): string {
  const names = host.split('.');
  const isNumber = /^[\d.]+$|:/.test(host);
  const count = sharedDomain.test(names.slice(-2).join('.')) ? 3 : 2;
  return isNumber || names.length < count ? host : names.slice(-count).join('.');
}

/**
 * The whole address of what a server names. Behind a proxy, some name themselves as the proxy knows them: that is the
 * server that was asked.
 */
export function resolveHref(href: string, base: string): string {
  const from = new URL(base);
  if (!URL.canParse(href, from)) return from.href;
  const target = new URL(href, from);
  return (isTrustedFrom(from, target) ? target.origin : from.origin) + target.pathname + target.search;
}

/**
 * A key that is equal for one address, however it is spelled: whole or as a path, with %40 or @, with or without a last
 * slash. Some servers also leave ".ics" out now and then.
 */
export function addressKey(href: string, base: string): string {
  const address = decoded(resolveHref(href, base)).replace(/\/+$/, '');
  return isDingTalkServer(address) ? address.replace(/\.ics$/i, '') : address;
}

/** An address as people read it. */
export function decoded(address: string): string {
  try {
    return decodeURIComponent(address);
  } catch {
    return address;
  }
}

/** Whether both are the same user at the same server: something else may have been typed while the server was asked. */
export function isSameServer(one: CalendarAccount, other: CalendarAccount): boolean {
  return one.url === other.url && one.username === other.username;
}

export function pathOf(href: string): string {
  const { pathname, search } = new URL(href, 'https://localhost');
  return pathname + search;
}

type CalendarPlace = Pick<CalendarCategory, 'id' | 'calendarUrl'>;

export function calendarAddress({ url }: CalendarAccount, { id, calendarUrl }: CalendarPlace): string {
  return resolveHref(calendarUrl || id, serverAddress(url));
}

/** The address of the file that holds the event with this remote id, which may name one event among several in it. */
export function eventAddress(account: CalendarAccount, category: CalendarPlace, remoteId: string): string {
  return resolveHref(stripComponentMarker(remoteId), calendarAddress(account, category));
}

/**
 * Whether an address lies in another calendar of the account. It is not enough that it lies outside its own one: some
 * servers have several addresses for a calendar.
 */
export function isInOtherCalendar(account: CalendarAccount, category: CalendarPlace, url: string): boolean {
  const isIn = (calendar: CalendarPlace) =>
    addressKey(url, url).startsWith(`${addressKey(calendarAddress(account, calendar), url)}/`);
  return !isIn(category) && account.calendars.some(isIn);
}
