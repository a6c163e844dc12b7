import { KeywordMatcher } from '../../base/text/keyword_matcher.ts';
import type { CalendarCategory } from '../calendars/calendar_category.ts';
import type { AgendaItem } from './item_source.ts';

export interface AgendaFilter {
  /** All of its words must stand in title, place or description. */
  readonly query?: string | undefined;
  /** Only these calendars, shown or not. Empty: no filter. */
  readonly categoryIds?: ReadonlySet<string> | undefined;
  /** None of these calendars. */
  readonly withoutCategoryIds?: ReadonlySet<string> | undefined;
  /** Whether items count whose calendar is hidden or missing. */
  readonly showHidden?: boolean | undefined;
  /** Whether a view of the calendar asks, which also shows what is for nobody else: `ItemSource.isOnlyForViews`. */
  readonly isView?: boolean | undefined;
}

export interface ItemCalendars {
  findCalendarCategory(id: string): Pick<CalendarCategory, 'isEnabled' | 'color'> | null;
}

/** Whether the filter asks for all that a view can show: nothing was typed, and no calendar singled out. */
export function isWholeView({ isView = false, query, categoryIds }: AgendaFilter): boolean {
  return isView && !query?.trim() && !categoryIds?.size;
}

/**
 * Tells whether an item passes the filter. An occurrence does when its series does, so series need not be expanded for
 * it.
 */
export function filterTest(
  { query = '', categoryIds, withoutCategoryIds, showHidden = false }: AgendaFilter,
  calendars: ItemCalendars,
  currentYear: number,
): (item: AgendaItem) => boolean {
  const matcher = new KeywordMatcher(query, { splitWords: true });
  return item => {
    const { title, location, description, categoryId } = item;
    if (withoutCategoryIds?.has(categoryId)) return false;
    // The stored title says whose birthday it is; 生日 is only in what is shown.
    const texts = query && [title, item.displayTitle(currentYear, null), location ?? '', description ?? ''];
    if (texts && !matcher.matchesAny(texts)) return false;
    const isChosen = categoryIds?.size ? categoryIds.has(categoryId) : null;
    if (isChosen === null && showHidden) return true;
    const category = calendars.findCalendarCategory(categoryId);
    return category !== null && (isChosen ?? category.isEnabled);
  };
}
