import { FormatError } from '../../base/text/format_error.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { Duration } from '../../base/time/duration.ts';
import { parseIcsDateTime } from '../ics/values.ts';

const weekdayCodes = ['MO', 'TU', 'WE', 'TH', 'FR', 'SA', 'SU'];
const allMonths = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12];
const knownParts = new Set([
  ...['FREQ', 'INTERVAL', 'COUNT', 'UNTIL', 'WKST', 'BYMONTH', 'BYMONTHDAY', 'BYDAY'],
  ...['BYHOUR', 'BYMINUTE', 'BYSECOND'],
]);

interface ObservanceRule {
  interval: number;
  count: number;
  until: DateTime | null;
  months: number[];
  /** Days of the month, negative ones from its end. */
  days: number[];
  /** Ordinal 0 means each such weekday of the month. */
  weekdays: { weekday: number; ordinal: number }[];
}

/**
 * The days on which the clocks of a VTIMEZONE change, from `start` on and before `horizon`, as the clock before the
 * change shows them. Knows the yearly rules by month, weekday and day that such definitions hold.
 */
export function* observanceOnsets(
  text: string,
  start: DateTime,
  offsetFrom: Duration,
  horizon: DateTime,
): Generator<DateTime> {
  const rule = readRule(text, start, offsetFrom);
  let count = 0;
  for (let year = start.year; year <= horizon.year; year += rule.interval) {
    for (const month of rule.months) {
      for (const day of daysOfMonth(rule, year, month)) {
        const onset = start.with({ year, month, day });
        if (onset.isBefore(start)) continue;
        if (count === rule.count || !onset.isBefore(horizon) || rule.until?.isBefore(onset)) return;
        count++;
        yield onset;
      }
    }
  }
}

function daysOfMonth(rule: ObservanceRule, year: number, month: number): number[] {
  const length = DateTime.wall(year, month + 1, 0).day;
  const days = rule.days.map(day => (day < 0 ? length + 1 + day : day));
  if (rule.weekdays.length === 0) return days.filter(day => day > 0 && day <= length).sort((a, b) => a - b);

  const firstWeekday = DateTime.wall(year, month).weekday;
  const byWeekday = rule.weekdays.flatMap(({ weekday, ordinal }) => {
    const matching: number[] = [];
    for (let day = ((weekday - firstWeekday + 7) % 7) + 1; day <= length; day += 7) matching.push(day);
    return ordinal === 0 ? matching : (matching.at(ordinal > 0 ? ordinal - 1 : ordinal) ?? []);
  });
  return byWeekday.filter(day => days.length === 0 || days.includes(day)).sort((a, b) => a - b);
}

function readRule(text: string, start: DateTime, offsetFrom: Duration): ObservanceRule {
  const parts = new Map<string, string>();
  for (const part of text.toUpperCase().split(';')) {
    const [name = '', value = ''] = part.split('=');
    if (part !== '') parts.set(name, value);
  }
  const refuse = (part: string): never => {
    throw new FormatError(`Unsupported VTIMEZONE rule: ${part}`, text);
  };
  const numbersOf = (name: string, lowest: number, highest: number) =>
    (parts.get(name)?.split(',') ?? []).map(numberText => {
      const number = Number(numberText);
      return Number.isInteger(number) && number >= lowest && number <= highest ? number : refuse(name);
    });

  const isYearly = parts.get('FREQ') === 'YEARLY';
  if ((parts.get('WKST') ?? 'MO') !== 'MO' && (!isYearly || parts.has('BYWEEKNO'))) {
    throw new FormatError('Unsupported observance week start', text);
  }
  if (!isYearly) refuse('FREQ');
  for (const name of parts.keys()) if (!knownParts.has(name)) refuse(name);
  // Some programs repeat the time of day of the start in the rule.
  if (numbersOf('BYHOUR', 0, 23).some(hour => hour !== start.hour)) refuse('BYHOUR');
  if (numbersOf('BYMINUTE', 0, 59).some(minute => minute !== start.minute)) refuse('BYMINUTE');
  if (numbersOf('BYSECOND', 0, 59).some(second => second !== start.second)) refuse('BYSECOND');

  const [interval = 1] = numbersOf('INTERVAL', 1, 1000);
  const [count = Number.POSITIVE_INFINITY] = numbersOf('COUNT', 1, 1_000_000);
  const until = parts.get('UNTIL');
  const months = numbersOf('BYMONTH', 1, 12).sort((a, b) => a - b);
  const days = numbersOf('BYMONTHDAY', -31, 31);
  const weekdays = (parts.get('BYDAY')?.split(',') ?? []).map(code => {
    const [, ordinal = '0', weekday = ''] =
      /^([+-]?[1-5])?(MO|TU|WE|TH|FR|SA|SU)$/.exec(code) ?? refuse('BYDAY');
    return { ordinal: Number(ordinal), weekday: weekdayCodes.indexOf(weekday) + 1 };
  });
  // Without a month, weekdays would count through the whole year.
  if (months.length === 0 && weekdays.length > 0) refuse('BYDAY');
  const isAnyDay = days.length === 0 && weekdays.length === 0;
  return {
    interval,
    count,
    until: until === undefined ? null : parseIcsDateTime(until).add(offsetFrom),
    months: months.length > 0 ? months : isAnyDay ? [start.month] : allMonths,
    days: isAnyDay ? [start.day] : days,
    weekdays,
  };
}
