import { Month, Weekday } from '../../../app_state/enumerations.ts';
import { DateTime, epochDayOf } from '../../../base/time/date_time.ts';
import { daysInMonth } from '../../../calendar_core/days/calendar_dates.ts';
import { firstDayOfWeek, isoWeekNumber } from '../../../calendar_core/days/weeks.ts';
import type { RruleParts } from './rrule_text.ts';

/** Of one event, as events of their own: nearly three years. */
export const mostSingleDays = 1000;

/**
 * The days that a rule names after its start and up to the last day, counted since 1970-01-01: the latest when there are
 * a great many. Only for rules that the app cannot hold, since it looks at each single day.
 */
export function daysOfRrule(parts: RruleParts, start: DateTime, lastDay: number): readonly number[] {
  const isNamed = dayTest(parts, start);
  const days: number[] = [];
  const most = parts.count === null ? Number.POSITIVE_INFINITY : parts.count - 1;
  for (let period = 0; days.length < most; period++) {
    const first = firstDayOfPeriod(parts, start, period * parts.interval);
    if (first > lastDay) break;
    const end = firstDayOfPeriod(parts, start, period * parts.interval + 1);
    const named = Array.from({ length: end - first }, (_, index) => first + index).filter(isNamed);
    const placed = parts.positions.flatMap(
      position => named.at(position > 0 ? position - 1 : position) ?? [],
    );
    const chosen = parts.positions.length > 0 ? [...new Set(placed)].sort((a, b) => a - b) : named;
    days.push(...chosen.filter(day => day > start.epochDay && day <= lastDay));
  }
  return days.slice(0, most).slice(-mostSingleDays);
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

/** Whether all that the rule says holds for a day. What it leaves open is that of the start. */
function dayTest(parts: RruleParts, start: DateTime): (epochDay: number) => boolean {
  const { frequency, yearDays, weekNumbers } = parts;
  const isCounted = frequency === 'monthly' || frequency === 'yearly';
  const isOpen = [parts.weekdays, parts.monthDays, yearDays, weekNumbers].every(({ length }) => length === 0);
  const months =
    parts.months?.map(month => Month.indexOf(month) + 1) ?? (isOpen && frequency === 'yearly' ? [] : null);
  const monthDays = isOpen && isCounted ? [start.day] : parts.monthDays;
  const weekdays = parts.weekdays.map(({ weekday, ordinal }) => ({
    ordinal,
    number: Weekday.indexOf(weekday) + 1,
  }));
  if (weekdays.length === 0 && (frequency === 'weekly' || weekNumbers.length > 0)) {
    weekdays.push({ ordinal: 0, number: start.weekday });
  }
  const isOfYear = frequency === 'yearly' && months === null;

  return epochDay => {
    const date = DateTime.ofEpochDay(epochDay);
    const { year, month, day } = date;
    if (months && !(months.length > 0 ? months : [start.month]).includes(month)) return false;
    const monthLength = daysInMonth(year, month);
    if (!isAmong(monthDays, day, monthLength)) return false;
    const yearLength = epochDayOf(year + 1, 1, 1) - epochDayOf(year, 1, 1);
    const dayOfYear = epochDay - epochDayOf(year, 1, 1) + 1;
    if (!isAmong(yearDays, dayOfYear, yearLength)) return false;
    if (weekNumbers.length > 0 && !weekNumbers.includes(isoWeekNumber(date))) return false;
    const [place, length] = isOfYear ? [dayOfYear, yearLength] : [day, monthLength];
    return (
      weekdays.length === 0 ||
      weekdays.some(
        ({ number, ordinal }) =>
          number === date.weekday &&
          [0, Math.ceil(place / 7), -Math.ceil((length - place + 1) / 7)].includes(ordinal),
      )
    );
  };
}

/** Negative numbers count from the end. */
function isAmong(numbers: readonly number[], number: number, last: number): boolean {
  return numbers.length === 0 || numbers.includes(number) || numbers.includes(number - last - 1);
}
