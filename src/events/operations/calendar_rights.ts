import type { CalendarAccountType } from '../../app_state/enumerations.ts';
import type { CalendarCategory } from '../calendars/calendar_category.ts';
import type { ViewEntry } from '../range/view_entry.ts';
import { isPrivateCycleId } from '../store/find_event.ts';
import type { EventCalendars } from '../store/queueable_events.ts';

/** The calendars that came with the app are not read-only, even where nobody writes into them by hand. */
export function isReadOnlyCategory(calendars: EventCalendars, id: string): boolean {
  const category = calendars.findCalendarCategory(id);
  return category !== null && !category.isWritable && !category.isSystem;
}

/** Whether an event that is stored can go there: it stays with its account, and in sight. */
export function canMoveToCategory(
  calendars: EventCalendars,
  fromId: string,
  { id, isWritable, isEnabled }: CalendarCategory,
): boolean {
  return isWritable && isEnabled && !needsCrossAccountMove(calendars, fromId, id);
}

/** An unknown calendar counts as one of the app's own. */
export function isLocalAccountCategory(calendars: EventCalendars, id: string): boolean {
  return accountTypeOf(calendars, id) === 'local';
}

/** Whose servers put an event into another calendar of its account, with all that only they know of it. */
const movingTypes: ReadonlySet<CalendarAccountType | null> = new Set(['caldav', 'google']);

/** Whether a change of calendar means another place for the event, not just another colour. */
export function needsCrossAccountMove(calendars: EventCalendars, fromId: string, toId: string): boolean {
  if (fromId === toId) return false;
  if (isLocalAccountCategory(calendars, fromId) && isLocalAccountCategory(calendars, toId)) return false;
  const [from, to] = [fromId, toId].map(id => calendars.findCalendarCategory(id));
  const isWithin = from?.isWritable && from.accountId === to?.accountId;
  return !isWithin || !movingTypes.has(accountTypeOf(calendars, toId));
}

export function accountTypeOf(calendars: EventCalendars, id: string): CalendarAccountType | null {
  const category = calendars.findCalendarCategory(id);
  return category ? (calendars.findAccount(category.accountId)?.type ?? null) : 'local';
}

/** What only shows on the calendar, and is kept or computed elsewhere. */
const foreignCategories: ReadonlySet<string> = new Set([
  'default_category_holiday',
  'default_category_solar_term',
  'default_category_note',
  'default_category_record',
]);

/** Whether an item can be moved on the calendar by hand. */
export function canEditOccurrence(
  calendars: EventCalendars,
  { id, kind, categoryId }: Pick<ViewEntry, 'id' | 'kind' | 'categoryId'>,
): boolean {
  if (isPrivateCycleId(id) || id.startsWith('course_occurrence:') || foreignCategories.has(categoryId)) {
    return false;
  }
  return kind === 'todo' || calendars.findCalendarCategory(categoryId)?.isWritable !== false;
}
