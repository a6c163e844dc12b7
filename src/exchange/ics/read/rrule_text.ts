import { FrequencyType, type Month, type Weekday } from '../../../app_state/enumerations.ts';
import { parseInteger } from '../../../base/text/stored_values.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { microsPerSecond } from '../../../base/time/duration.ts';
import {
  formatIcsDateTime,
  parseIcsMonth,
  parseIcsUntil,
  parseIcsWeekday,
} from '../../../calendar_core/ics/values.ts';
import { type MonthlyRule, RecurrenceRule } from '../../../calendar_core/recurrence/recurrence_rule.ts';

/** What an RRULE says, also what the app's own rules have no words for. */
export interface RruleParts {
  readonly frequency: FrequencyType;
  readonly interval: number;
  readonly count: number | null;
  /** As written: whether it has a time counts. */
  readonly until: string;
  readonly weekStart: Weekday;
  /** An ordinal of 0 means each such weekday, -1 the last one of the month or year. */
  readonly weekdays: readonly { readonly weekday: Weekday; readonly ordinal: number }[];
  readonly monthDays: readonly number[];
  /** Null for a rule that names none. Those of other calendars are left out. */
  readonly months: readonly Month[] | null;
  readonly yearDays: readonly number[];
  readonly weekNumbers: readonly number[];
  /** Of all days that the rest names in a month or year, only the first (1), the last (-1) and so on. */
  readonly positions: readonly number[];
}

/** The rule of an RRULE text, with or without its name in front. Null when there is none, or none that the app holds. */
export function parseRruleText(text: string): RecurrenceRule | null {
  const parts = readRruleParts(text);
  return parts && heldRule(parts);
}

/** Skips what is no part of a rule. Null without a frequency of days or longer. */
export function readRruleParts(text: string): RruleParts | null {
  const values = rruleValues(text);
  const listOf = (key: string) => values.get(key)?.split(',') ?? [];
  const numbersOf = (key: string) => listOf(key).flatMap(value => parseInteger(value) ?? []);

  const frequency = FrequencyType.read(values.get('FREQ')?.toLowerCase());
  if (!frequency) return null;
  return {
    frequency,
    interval: Math.max(parseInteger(values.get('INTERVAL')) ?? 1, 1),
    count: parseInteger(values.get('COUNT')),
    until: values.get('UNTIL') ?? '',
    weekStart: parseIcsWeekday(values.get('WKST') ?? '') ?? 'mo',
    weekdays: listOf('BYDAY').flatMap(value => {
      const [, ordinal, code = ''] = /^([+-]?\d{1,2})?([A-Z]{2})$/.exec(value) ?? [];
      const weekday = parseIcsWeekday(code);
      const isCounted = frequency === 'monthly' || frequency === 'yearly';
      return weekday ? [{ weekday, ordinal: isCounted ? Number(ordinal ?? 0) : 0 }] : [];
    }),
    monthDays: numbersOf('BYMONTHDAY'),
    months: values.has('BYMONTH') ? listOf('BYMONTH').flatMap(value => parseIcsMonth(value) ?? []) : null,
    yearDays: numbersOf('BYYEARDAY'),
    weekNumbers: numbersOf('BYWEEKNO'),
    positions: numbersOf('BYSETPOS'),
  };
}

const secondsOf = new Map([
  ['HOURLY', 3600],
  ['MINUTELY', 60],
  ['SECONDLY', 1],
]);
const secondsOfDay = 86_400;

/** What happens several times a day is on the calendar once on each of these days. */
export function inWholeDays(text: string, start: DateTime): string {
  const values = rruleValues(text);
  const step = (secondsOf.get(values.get('FREQ') ?? '') ?? 0) * (parseInteger(values.get('INTERVAL')) ?? 1);
  if (step === 0) return text;
  const days = Math.max(step / secondsOfDay, 1);
  const count = parseInteger(values.get('COUNT'));
  const until =
    count === null ? values.get('UNTIL') : formatIcsDateTime(start.add((count - 1) * step * microsPerSecond));
  return Number.isInteger(days) ? `FREQ=DAILY;INTERVAL=${days};UNTIL=${until ?? ''}` : '';
}

/** The parts of an RRULE by their names, both in upper case. */
function rruleValues(text: string): ReadonlyMap<string, string> {
  const parts = text
    .trim()
    .toUpperCase()
    .replace(/^RRULE:/, '')
    .split(';')
    .map(part => part.split('='));
  return new Map(
    parts.flatMap(([key = '', value]) => (value === undefined ? [] : [[key.trim(), value.trim()]])),
  );
}

/** Null for a rule whose days the app cannot tell by a rule of its own. */
export function heldRule(parts: RruleParts): RecurrenceRule | null {
  const days = heldDays(parts);
  const { interval, count, until, weekStart } = parts;
  return days && new RecurrenceRule({ interval, count, until: parseIcsUntil(until), weekStart, ...days });
}

type HeldDays = Pick<RecurrenceRule, 'frequency'> &
  Partial<Pick<RecurrenceRule, 'byWeekdays' | 'byMonths' | 'monthlyType'>>;

function heldDays(parts: RruleParts): HeldDays | null {
  const { frequency, interval, weekdays, monthDays, months, positions, yearDays, weekNumbers } = parts;
  if (yearDays.length > 0 || weekNumbers.length > 0) return null;
  const isPlain = weekdays.length + monthDays.length + positions.length === 0;

  // Without a gap between its periods, how long they are makes no difference: each Monday of a year is each Monday.
  const isEveryPeriod = interval === 1;
  if (months) {
    if (frequency !== 'yearly' && !(frequency === 'monthly' && isEveryPeriod)) return null;
    const monthlyType = isPlain ? null : placeInMonth(parts);
    return isPlain || monthlyType ? { frequency: 'yearly', byMonths: months, monthlyType } : null;
  }
  if (isPlain) return { frequency };
  if (monthDays.length + positions.length === 0 && weekdays.every(({ ordinal }) => ordinal === 0)) {
    const byWeekdays = weekdays.map(({ weekday }) => weekday);
    return frequency === 'weekly' || isEveryPeriod ? { frequency: 'weekly', byWeekdays } : null;
  }
  const monthlyType = placeInMonth(parts);
  if (!monthlyType) return null;
  if (frequency === 'monthly') return { frequency, monthlyType };
  if (monthlyType.type !== 'MonthlyDay') return null;
  // Programs differ on a day without its month: here it is that of the start.
  if (frequency === 'yearly') return { frequency, monthlyType };
  return frequency === 'daily' && isEveryPeriod ? { frequency: 'monthly', monthlyType } : null;
}

/** Null where a month has no such one place. */
function placeInMonth({ frequency, weekdays, monthDays, months, positions }: RruleParts): MonthlyRule | null {
  const [first] = weekdays;
  const [position = 0] = positions;
  if (monthDays.length > 0) {
    const isAlone = weekdays.length + positions.length === 0;
    return isAlone ? { type: 'MonthlyDay', days: monthDays } : null;
  }
  if (!first || positions.length > 1) return null;
  const { weekday, ordinal } = first;
  if (position === 0) {
    return weekdays.length === 1 && ordinal !== 0
      ? { type: 'MonthlyWeekday', weekNumber: ordinal, weekday }
      : null;
  }
  // Positions are counted through the whole period.
  const isOfMonth = frequency === 'monthly' || months?.length === 1;
  if (!isOfMonth || weekdays.some(day => day.ordinal !== 0)) return null;
  if (weekdays.length === 1) return { type: 'MonthlyWeekday', weekNumber: position, weekday };
  return weekdays.length === 7 ? { type: 'MonthlyDay', days: [position] } : null;
}
