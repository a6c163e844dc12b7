import { Month, Weekday } from '../../app_state/enumerations.ts';
import { DateTime, epochDayOf } from '../../base/time/date_time.ts';
import { daysInMonth } from '../days/calendar_dates.ts';
import { firstDayOfWeek } from '../days/weeks.ts';
import type { RruleParts } from './rrule_parts.ts';

/**
 * The days that a rule names up to the last one, counted since 1970-01-01. That of the start is among them when the rule
 * names it, and uses up the count in any case. For rules that the app cannot hold, since it looks at each single day.
 */
export function daysOfRrule(
  parts: RruleParts,
  start: DateTime,
  lastDay: number,
  /** Earlier days may be left out. */
  firstDay = start.epochDay,
): readonly number[] {
  const months = monthsOf(parts, start);
  const isNamed = dayTest(parts, months, start);
  const days: number[] = [];
  const most = parts.count ?? Number.POSITIVE_INFINITY;
  for (let period = 0; days.length < most; period++) {
    const first = firstDayOfPeriod(parts, start, period * parts.interval);
    if (first > lastDay) break;
    const end = firstDayOfPeriod(parts, start, period * parts.interval + 1);
    if (parts.count === null && end <= firstDay) continue;
    // In a yearly rule, only the days of these months are worth a look.
    const { year } = DateTime.ofEpochDay(first);
    const spans =
      parts.frequency === 'yearly' && months
        ? months.map(month => [epochDayOf(year, month, 1), epochDayOf(year, month + 1, 1)] as const)
        : [[first, end] as const];
    const named = spans.flatMap(([from, to]) =>
      Array.from({ length: to - from }, (_, index) => from + index).filter(isNamed),
    );
    const placed = parts.positions.flatMap(
      position => named.at(position > 0 ? position - 1 : position) ?? [],
    );
    const chosen = parts.positions.length > 0 ? [...new Set(placed)].sort((a, b) => a - b) : named;
    for (const day of chosen) if (day >= start.epochDay && day <= lastDay) days.push(day);
  }
  return days.slice(0, days[0] === start.epochDay ? most : Math.max(most - 1, 0));
}

function firstDayOfPeriod({ frequency, weekStart }: RruleParts, start: DateTime, period: number): number {
  switch (frequency) {
    case 'daily':
      return start.epochDay + period;
    case 'weekly':
      return firstDayOfWeek(start, Weekday.indexOf(weekStart) + 1).epochDay + period * 7;
    case 'monthly':
      return epochDayOf(start.year, start.month + period, 1);
    case 'yearly':
      return epochDayOf(start.year + period, 1, 1);
  }
}

/** The months that count, in order; null for all of them. */
function monthsOf(parts: RruleParts, start: DateTime): readonly number[] | null {
  const months = parts.months?.map(month => Month.indexOf(month) + 1).sort((a, b) => a - b);
  if (months?.length) return months;
  return months || (parts.frequency === 'yearly' && namesNoDay(parts)) ? [start.month] : null;
}

function namesNoDay({ weekdays, monthDays, yearDays, weekNumbers }: RruleParts): boolean {
  return [weekdays, monthDays, yearDays, weekNumbers].every(({ length }) => length === 0);
}

/** Makes the test whether a rule names a day. What the rule leaves open follows from the start. */
function dayTest(
  parts: RruleParts,
  months: readonly number[] | null,
  start: DateTime,
): (epochDay: number) => boolean {
  const { frequency, yearDays, weekNumbers } = parts;
  const isCounted = frequency === 'monthly' || frequency === 'yearly';
  const monthDays = isCounted && namesNoDay(parts) ? [start.day] : parts.monthDays;
  const weekdays = parts.weekdays.map(({ weekday, ordinal }) => ({
    ordinal,
    number: Weekday.indexOf(weekday) + 1,
  }));
  if (weekdays.length === 0 && (frequency === 'weekly' || weekNumbers.length > 0)) {
    weekdays.push({ ordinal: 0, number: start.weekday });
  }
  const isOfYear = frequency === 'yearly' && months === null;

  return epochDay => {
    // The weekday comes first: it rules out most days, and the rest takes ten times as long.
    const isOfDay = ({ number }: { number: number }) => (epochDay + 4 - number) % 7 === 0;
    if (weekdays.length > 0 && !weekdays.some(isOfDay)) return false;
    const date = DateTime.ofEpochDay(epochDay);
    const { year, month, day } = date;
    if (months && !months.includes(month)) return false;
    const monthLength = daysInMonth(year, month);
    if (!isAmong(monthDays, day, monthLength)) return false;
    const yearLength = epochDayOf(year + 1, 1, 1) - epochDayOf(year, 1, 1);
    const dayOfYear = epochDay - epochDayOf(year, 1, 1) + 1;
    if (!isAmong(yearDays, dayOfYear, yearLength)) return false;
    if (weekNumbers.length > 0 && !weekNumbers.includes(weekNumberOf(date, parts))) return false;
    const [place, length] = isOfYear ? [dayOfYear, yearLength] : [day, monthLength];
    return (
      weekdays.length === 0 ||
      weekdays.some(
        one =>
          isOfDay(one) &&
          [0, Math.ceil(place / 7), -Math.ceil((length - place + 1) / 7)].includes(one.ordinal),
      )
    );
  };
}

/** A week has the number of its fourth day, whichever day begins it. */
function weekNumberOf(date: DateTime, { weekStart }: RruleParts): number {
  const middle = firstDayOfWeek(date, Weekday.indexOf(weekStart) + 1).addDays(3);
  return Math.floor((middle.epochDay - epochDayOf(middle.year, 1, 1)) / 7) + 1;
}

/** Whether a list names a number, as all do that are empty. Negative numbers count from the end. */
function isAmong(numbers: readonly number[], number: number, last: number): boolean {
  return numbers.length === 0 || numbers.includes(number) || numbers.includes(number - last - 1);
}
