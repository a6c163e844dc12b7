import { DateTime } from '../base/time/date_time.ts';
import { daysInMonth, firstCalendarYear, lastCalendarYear } from '../calendar_core/days/calendar_dates.ts';
import { weekColumnOfDate } from '../calendar_core/days/weeks.ts';
import type { DaySpan } from '../storage/day_changes.ts';

/** All months that the calendar shows, January 1900 to December 2100. */
export const monthCount = (lastCalendarYear - firstCalendarYear + 1) * 12;

/** All days that the calendar shows, by their `epochDay`. */
export const calendarDays: DaySpan = {
  first: DateTime.wall(firstCalendarYear).epochDay,
  last: DateTime.wall(lastCalendarYear, 12, 31).epochDay,
};

interface YearAndMonth {
  readonly year: number;
  readonly month: number;
}

/** The number of a date's month, from 0. Dates outside the calendar count to its first or last month. */
export function monthIndexSince1900({ year, month }: YearAndMonth): number {
  return Math.min(Math.max((year - firstCalendarYear) * 12 + month - 1, 0), monthCount - 1);
}

export function firstOfMonthSince1900(index: number): DateTime {
  return DateTime.wall(firstCalendarYear, index + 1);
}

/** The day with this number in another month; its last day where the month is shorter. */
export function dayInMonth({ year, month }: YearAndMonth, day: number): DateTime {
  return DateTime.wall(year, month, Math.min(day, daysInMonth(year, month)));
}

/** How a month lies in rows of seven days. */
export interface MonthGeometry {
  /** The day in the first cell, as a rule one of the month before. */
  readonly firstDay: DateTime;
  /** The column of the 1st, from 0: so many days of the month before stand in its row. */
  readonly firstColumn: number;
  readonly dayCount: number;
  /** How many weeks the month touches, 4 to 6. */
  readonly rowCount: number;
}

export function monthGeometry(month: DateTime, weekStart: number): MonthGeometry {
  const first = month.with({ day: 1 }).date;
  const firstColumn = weekColumnOfDate(first, weekStart);
  const dayCount = daysInMonth(first.year, first.month);
  return {
    firstDay: first.addDays(-firstColumn),
    firstColumn,
    dayCount,
    rowCount: Math.ceil((firstColumn + dayCount) / 7),
  };
}
