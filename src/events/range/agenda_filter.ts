import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import type { CalendarCategory } from '../calendars/calendar_category.ts';
import type { AgendaItem } from './item_source.ts';

export interface AgendaFilter {
  /** All of its words must stand in title, place or description. */
  readonly query?: string | undefined;
  /** Only these calendars, shown or not. Empty: no filter. */
  readonly categoryIds?: ReadonlySet<string> | undefined;
  /** Whether items count whose calendar is hidden or missing. */
  readonly showHidden?: boolean | undefined;
}

export interface ItemCalendars {
  findCalendarCategory(id: string): Pick<CalendarCategory, 'isEnabled' | 'color'> | null;
}

/** An occurrence passes when its series does, so series need not be expanded for it. */
export function filterTest(
  { query = '', categoryIds, showHidden = false }: AgendaFilter,
  calendars: ItemCalendars,
): (item: AgendaItem) => boolean {
  const matcher = new KeywordMatcher(query, { splitWords: true });
  return ({ title, location, description, categoryId }) => {
    if (!matcher.matchesAny([title, location ?? '', description ?? ''])) return false;
    const isChosen = categoryIds?.size ? categoryIds.has(categoryId) : null;
    if (isChosen === null && showHidden) return true;
    const category = calendars.findCalendarCategory(categoryId);
    return category !== null && (isChosen ?? category.isEnabled);
  };
}
