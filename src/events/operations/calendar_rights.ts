import type { CalendarAccountType } from '../../app_state/enumerations.ts';
import type { CalendarCategory } from '../calendars/calendar_category.ts';
import type { ViewEntry } from '../range/view_entry.ts';
import { isPrivateCycleId } from '../store/find_event.ts';
import type { EventCalendars } from '../store/queueable_events.ts';

/**
 * Whether the calendar is read-only. Those that came with the app are not, even where nobody writes into them by hand.
 */
export function isReadOnlyCategory(calendars: EventCalendars, id: string): boolean {
  const category = calendars.findCalendarCategory(id);
  return category !== null && !category.isWritable && !category.isSystem;
}

/** Whether a stored event can go into that calendar: it stays with its account, and in sight. */
export function canMoveToCategory(
  calendars: EventCalendars,
  fromId: string,
  { id, isWritable, isEnabled }: CalendarCategory,
): boolean {
  return isWritable && isEnabled && !needsCrossAccountMove(calendars, fromId, id);
}

/** Whether the calendar is in one of the app's own accounts. An unknown one counts as such. */
export function isLocalAccountCategory(calendars: EventCalendars, id: string): boolean {
  return accountTypeOf(calendars, id) === 'local';
}

/** Accounts whose servers put an event into another of their calendars, with all that only they know of it. */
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

/** Calendars of what is kept or computed elsewhere, and only shown here. */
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
