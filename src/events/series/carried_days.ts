import { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import { mostDaysBeside } from './series_start.ts';
import { fromUtc, isInUtc } from './utc_dates.ts';

/** Where the excluded days of a series went, by the old day since 1970. */
export type CarriedDays = ReadonlyMap<number, DateTime>;

/** How the days of a series have moved. */
export interface SeriesMove {
  /** Where the shown occurrence is now. It is never left out. */
  readonly shownStart: DateTime;
  /** By how many days the shown occurrence has moved. */
  readonly days: number;
  /** Whether the rhythm has stayed, so that all others have moved with it. */
  readonly isTogether: boolean;
}

/**
 * Where the excluded days of a series went when it goes on as another one from this date on. Those that the other series
 * does not have are left out.
 */
export function carryExceptionDates(
  expander: RecurrenceExpander,
  series: RepeatingItem,
  date: DateTime,
  next: RepeatingItem,
  { shownStart, days, isTogether }: Partial<SeriesMove> & Omit<SeriesMove, 'shownStart'>,
): CarriedDays {
  const excluded = (series.exDates ?? []).filter(exDate => exDate.daysSince(date) >= 0);
  const { start, recurrence: rule } = next;
  if (excluded.length === 0 || !start || !rule) return new Map();

  const besides = mostDaysBeside(rule, isTogether);
  const lastDay = Math.max(...excluded.map(({ epochDay }) => epochDay));
  const oldDates = datesFrom(expander, series, date, lastDay);
  const newDates = datesFrom(expander, next, start, lastDay + Math.abs(days) + besides);
  // The same day may have another date once a series leaves UTC.
  const daysApart = isInUtc(series) && !isInUtc(next) ? fromUtc(date).daysSince(date) : 0;
  const newDateOf = (day: number) => {
    if (!isTogether) return newDates.get(day + daysApart) ?? newDates.get(day + days);
    for (let beside = 0; beside <= besides; beside++) {
      for (const newDay of [day + days + beside, day + days - beside]) {
        // Another day may have gone exactly there.
        const isTaken = beside > 0 && oldDates.has(newDay - days);
        const newDate = newDates.get(newDay);
        if (newDate && !isTaken) return newDate;
      }
    }
    return undefined;
  };
  const carried = new Map<number, DateTime>();
  for (const { epochDay } of excluded) {
    const newDate = oldDates.has(epochDay) ? newDateOf(epochDay) : undefined;
    if (newDate && !(shownStart && newDate.isSameDay(shownStart))) carried.set(epochDay, newDate);
  }
  return carried;
}

/** The dates of a series from one of them to the last day, by their day since 1970. */
function datesFrom(
  expander: RecurrenceExpander,
  series: RepeatingItem,
  date: DateTime,
  lastDay: number,
): ReadonlyMap<number, DateTime> {
  const end = DateTime.ofEpochDay(lastDay + 1).add(-1);
  const later = expander.expandOccurrences(series, date.date.addDays(1), end, { ignoreSkipRules: true });
  return new Map([date, ...later].map(occurrence => [occurrence.epochDay, occurrence]));
}
