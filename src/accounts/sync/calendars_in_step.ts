import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';

/** A calendar as its server tells of it. */
export interface ListedCalendar {
  /** The whole address of the calendar, or its id. */
  readonly href: string;
  readonly displayName: string;
  /** Changes whenever something in the calendar has changed; empty where the server has none. */
  readonly ctag: string;
  readonly writable: boolean;
  /** ARGB */
  readonly color: number | null;
}

export interface CalendarNames {
  /** The key that a calendar here and the same one in the server's list have in common. */
  keyOf(idOrHref: string): string;
  idOfNew(listed: ListedCalendar): string;
}

/** The calendars of an account with what its server says of them, and then the new ones. */
export function calendarsInStep(
  account: CalendarAccount,
  listed: readonly ListedCalendar[],
  { keyOf, idOfNew }: CalendarNames,
): readonly CalendarCategory[] {
  const left = new Map(listed.map(info => [keyOf(info.href), info]));
  const known = account.calendars.map(category => {
    const key = keyOf(category.id);
    const info = left.get(key);
    left.delete(key);
    return info ? withServerState(category, info) : category;
  });
  const added = [...left.values()].map(info => {
    const { displayName: name, color } = info;
    const category = new CalendarCategory({
      id: idOfNew(info),
      name,
      accountId: account.id,
      color: color ?? undefined,
    });
    return withServerState(category, info);
  });
  return [...known, ...added];
}

/**
 * Takes over what has changed at the server, and only that: the user may call the calendar otherwise, in another
 * colour.
 */
function withServerState(category: CalendarCategory, info: ListedCalendar): CalendarCategory {
  const { serverName, serverColor } = category;
  const { href, displayName, color, writable } = info;
  const isRenamed = serverName !== null && serverName !== displayName;
  const isRecolored = color !== null && serverColor !== null && serverColor !== color;
  return category.copyWith({
    ...(isRenamed && { name: displayName }),
    ...(isRecolored && { color }),
    serverName: displayName,
    ...(color !== null && { serverColor: color }),
    isWritable: writable,
    calendarUrl: href,
  });
}
