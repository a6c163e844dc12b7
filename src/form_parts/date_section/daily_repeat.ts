import type { DateTime } from '../../base/time/date_time.ts';
import { itemDuration } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { ItemDates } from './item_dates.ts';

/** How many days lie between the first and the last one. */
export function daysBetweenEnds({ start, end }: ItemDates): number {
  return start && end ? end.daysSince(start) : 0;
}

/** Whether an item lasts so long that it was probably meant to take place each day. */
export function isVeryLong(dates: ItemDates): boolean {
  return daysBetweenEnds(dates) > 15;
}

export function isEveryDay({ frequency, interval, dateFilter }: RecurrenceRule): boolean {
  return frequency === 'daily' && interval === 1 && !dateFilter;
}

/**
 * When a long item would end if it began on its first day and took place each day: at the same time, on the first day
 * on which that is not before the start. Null where clocks are too far apart for that.
 */
export function firstOccurrenceEnd(dates: ItemDates): DateTime | null {
  const { start, end, allDay } = dates;
  if (!start || !end) return null;
  if (allDay) return start;
  const ends = [0, 1, 2].map(days => end.addDays(start.daysSince(end) + days));
  return ends.find(end => (itemDuration({ ...dates, end }) ?? 0) >= 0) ?? null;
}
