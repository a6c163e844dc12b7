import type { DateTime } from '../../base/time/date_time.ts';
import { lastCalendarYear } from '../days/calendar_dates.ts';
import { type PickedDate, toSolarDate } from './picked_date.ts';

export const mostMilestoneDays = 36_500;

/**
 * The day on which an anniversary is so many days old. Its first day counts as day 1 with `includeStart`, else as
 * day 0. Null for a first day that does not exist and beyond the calendar's last year.
 */
export function anniversaryOccurrenceDate(
  start: PickedDate,
  days: number,
  includeStart: boolean,
): DateTime | null {
  const firstDay = days >= 1 && days <= mostMilestoneDays ? toSolarDate(start) : null;
  const date = firstDay?.addDays(includeStart ? days - 1 : days);
  return date && date.year <= lastCalendarYear ? date : null;
}
