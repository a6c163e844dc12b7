import { parseInteger } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { isValidCalendarDate } from '../../calendar_core/days/calendar_dates.ts';

/** What a link says. All of it is text from a stranger. */
export interface AppLink {
  /** Names of a page, a tool or a kind of item. The first that is known counts. */
  readonly names: readonly string[];
  readonly isForNewItem: boolean;
  readonly itemId: string | null;
  readonly day: DateTime | null;
  /** The type of the widget on which the link was pressed. */
  readonly widgetType: string | null;
}

const widgetTypes = [
  ...['arrange', 'huangli', 'course', 'todo', 'birthday', 'remember', 'countdown', 'upcoming'],
  ...['calendar', 'event', 'holiday', 'weather'],
];

/**
 * Reads a link. cvcal://show/todo names a page, cvcalendar://message?type=todo&id=5 an item. Null for links to
 * elsewhere, and for those that name nothing.
 */
export function readAppLink(text: string): AppLink | null {
  if (!URL.canParse(text.trim())) return null;
  const { protocol, host, pathname, searchParams: query } = new URL(text.trim());
  if (!['cvcal:', 'cvcalendar:'].includes(protocol)) return null;
  const [, page = ''] = host.toLowerCase() === 'show' ? pathname.toLowerCase().split('/') : [];
  const action = query.get('action')?.toLowerCase();
  const type = query.get('type')?.toLowerCase() ?? '';
  const names = [page, nameOfType(type, action)].filter(name => name !== '');
  if (names.length === 0) return null;
  const isFromWidget = protocol === 'cvcalendar:' && host === 'message' && query.has('homeWidget');
  return {
    names,
    isForNewItem: action === 'create',
    itemId: query.get('id') || null,
    day: dateFromLink(query),
    widgetType: isFromWidget && widgetTypes.includes(type) ? type : null,
  };
}

/** The name of a page for a type. Widgets call two things otherwise than pages do. */
function nameOfType(type: string, action: string | undefined): string {
  if (type === 'huangli' && action === 'auspicious') return 'auspicious';
  return type === 'calendar' ? 'event' : type;
}

/**
 * The day that a link names. A month alone means its first day. Null for a day that does not exist, such as 30
 * February.
 */
function dateFromLink(query: URLSearchParams): DateTime | null {
  const [year = null, month = null, day = null] = ['year', 'month', 'day'].map(name =>
    parseInteger(query.get(name)),
  );
  const numbered = year !== null && month !== null ? DateTime.wall(year, month, day ?? 1) : null;
  const isReal = day === null || (numbered?.month === month && numbered.day === day);
  const date = DateTime.parse(query.get('date') ?? '') ?? (isReal ? numbered : null);
  if (!date || !isValidCalendarDate(date.year, date.month, date.day)) return null;
  return DateTime.wall(date.year, date.month, date.day);
}
