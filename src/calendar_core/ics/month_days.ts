import { Month } from '../../app_state/enumerations.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { daysInMonth } from '../days/calendar_dates.ts';
import { monthDays as ownDaysOf } from '../recurrence/day_patterns.ts';
import type { RecurrenceRule } from '../recurrence/recurrence_rule.ts';

// In the app, the 30th of a shorter month is its last day. In an RRULE such a month has no 30th. So the rule is written
// in other words that mean the same: of the days 28, 29 and 30 the last one.

/** Days of a month in the words of an RRULE. */
export interface RruleMonthDays {
  readonly monthDays: readonly number[];
  /** Which of these days count: the first (1), the last (-1) and so on. Empty: all. */
  readonly positions: readonly number[];
}

interface WrittenMonthDays extends RruleMonthDays {
  /** Whether an RRULE can name the same days in all months. None can for the 29th together with the 30th. */
  readonly isHeld: boolean;
}

/** What an RRULE has to say of the days on which a monthly or yearly rule falls. Null when they follow from the start. */
export function writtenMonthDays(
  { interval, frequency, monthlyType, byMonths }: RecurrenceRule,
  start: DateTime,
): WrittenMonthDays | null {
  if (monthlyType?.type === 'MonthlyWeekday') return null;
  const months = frequency === 'monthly' ? null : byMonths?.length ? byMonths : [Month.at(start.month - 1)];
  const lengths = lengthsOf(months);
  const days = monthlyType?.days ?? [start.day];
  const plain = { monthDays: days, positions: [] };
  if (!monthlyType && namesDays(plain, days, lengths)) return null;

  const longest = Math.max(...lengths);
  const sorted = days.toSorted((a, b) => a - b);
  const others = sorted.slice(0, -1);
  const lastDays = [28, 29, 30, 31].filter(day => day <= (sorted.at(-1) ?? 0));
  const found = [
    plain,
    { monthDays: [...new Set(days.map(day => (day < longest ? day : -1)))], positions: [] },
    {
      monthDays: [...new Set([...others, ...lastDays])],
      positions: [...others.map((_, index) => index + 1), -1],
    },
  ].find(written => namesDays(written, days, lengths));
  // In a yearly rule, positions are counted through all its months.
  const isOfMonth = found?.positions.length === 0 || months === null || months.length === 1 || interval === 1;
  return { ...(found ?? plain), isHeld: found !== undefined && isOfMonth };
}

/** Whether other programs can show a rule on the same days. */
export function isHeldByRrule(rule: RecurrenceRule, start: DateTime): boolean {
  const isCounted = rule.frequency === 'monthly' || rule.frequency === 'yearly';
  return !isCounted || (writtenMonthDays(rule, start)?.isHeld ?? true);
}

/**
 * The days by which the app says the same as an RRULE in each of these months, or in all when `months` is null. Null
 * when there are none.
 */
export function readMonthDays(
  read: RruleMonthDays,
  months: readonly Month[] | null,
): readonly number[] | null {
  const { monthDays, positions } = read;
  const sorted = monthDays.toSorted((a, b) => a - b);
  const lastOne = [...sorted.slice(0, Math.max(positions.length - 1, 0)), ...sorted.slice(-1)];
  const lengths = lengthsOf(months);
  // Empty lists would say the same as 31 June, which no month has.
  return (
    [monthDays, positions, lastOne].find(days => days.length > 0 && namesDays(read, days, lengths)) ?? null
  );
}

/** Whether an RRULE and days of the app mean the same in months of all these lengths. */
function namesDays(
  { monthDays, positions }: RruleMonthDays,
  days: readonly number[],
  lengths: readonly number[],
): boolean {
  return lengths.every(length => {
    const there = monthDays.map(day => (day < 0 ? length + 1 + day : day));
    const named = [...new Set(there)].filter(day => day > 0 && day <= length).sort((a, b) => a - b);
    const placed = positions.flatMap(position => named.at(position > 0 ? position - 1 : position) ?? []);
    const chosen = positions.length > 0 ? [...new Set(placed)].sort((a, b) => a - b) : named;
    return chosen.join() === ownDaysOf(1, length, days).join();
  });
}

function lengthsOf(months: readonly Month[] | null): readonly number[] {
  const lengths = (months ?? Month.values).flatMap(month =>
    // Months of a common year and of a leap year.
    [2027, 2028].map(year => daysInMonth(year, Month.indexOf(month) + 1)),
  );
  return [...new Set(lengths)];
}
