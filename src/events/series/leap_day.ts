import type { DateTime } from '../../base/time/date_time.ts';
import { repeatsOwnDate } from '../../calendar_core/recurrence/day_patterns.ts';
import { occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import { daysOfSeries } from './series_days.ts';
import type { SeriesItem } from './series_item.ts';

/** Around 1900 and 2100 there are eight years from one 29 February to the next. */
const mostLeftOut = 8 * 366;

/** Whether a date is 1 March, on which a yearly 29 February falls in common years. */
export function standsForLeapDay(date: DateTime, { start, recurrence, specialData }: RepeatingItem): boolean {
  if (recurrence?.frequency !== 'yearly' || specialData?.isLunar) return false;
  return start?.month === 2 && start.day === 29 && date.month === 3;
}

/** The first day that a series shows. One that starts on a 29 February may leave that out. */
export function shownStartOf(expander: RecurrenceExpander, series: RepeatingItem): DateTime | null {
  const { start, recurrence, exDates } = series;
  if (start?.month !== 2 || start.day !== 29 || recurrence?.frequency !== 'yearly') return start;
  if (!exDates?.some(date => date.isSameDay(start))) return start;
  const last = start.addDays(mostLeftOut * recurrence.interval);
  return daysOfSeries(expander, series, start, last)[0] ?? start;
}

/**
 * A yearly 29 February that goes on as another series from 1 March on is still one: it begins with the last 29 February,
 * and leaves out the days until the date.
 */
export function withLeapDay<Item extends SeriesItem<Item>>(
  expander: RecurrenceExpander,
  series: Item,
  date: DateTime,
  next: Item,
): Item {
  const { start, recurrence: rule, specialData } = next;
  const { start: firstStart, recurrence: oldRule } = series;
  if (!firstStart || !start?.isSameDay(date) || !standsForLeapDay(date, series)) return next;
  const isYearly = rule?.frequency === 'yearly' && !specialData?.isLunar && repeatsOwnDate(rule, start);
  if (!isYearly || rule.interval !== oldRule?.interval) return next;
  const later = expander.expandOccurrences(series, firstStart, date.date.add(-1), { ignoreSkipRules: true });
  const earlier = [firstStart, ...later];
  const leftOut = earlier
    .slice(earlier.findLastIndex(({ month }) => month === 2))
    .map(day => start.addDays(day.daysSince(start)));
  const [leapDay = start] = leftOut;
  const { byMonths, monthlyType } = oldRule;
  return next.copyWith({
    start: leapDay,
    end: occurrenceEnd(next, leapDay),
    recurrence: rule.copyWith({ byMonths, monthlyType, count: rule.count && rule.count + leftOut.length }),
    exDates: [...leftOut, ...(next.exDates ?? [])],
  });
}
