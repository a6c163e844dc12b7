import { FrequencyType, type Month, type Weekday } from '../../app_state/enumerations.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import { parseIcsMonth, parseIcsWeekday } from './values.ts';

/** What an RRULE says, also what the app's own rules have no words for. */
export interface RruleParts {
  readonly frequency: FrequencyType;
  readonly interval: number;
  readonly count: number | null;
  /** The end as it is written, since it matters whether it has a time. */
  readonly until: string;
  readonly weekStart: Weekday;
  /** An ordinal of 0 means each such weekday, -1 the last one of the month or year. */
  readonly weekdays: readonly { readonly weekday: Weekday; readonly ordinal: number }[];
  readonly monthDays: readonly number[];
  /** The months that the rule names, without those of other calendars. Null when it names none. */
  readonly months: readonly Month[] | null;
  readonly yearDays: readonly number[];
  readonly weekNumbers: readonly number[];
  /**
   * Which of the days in a month or year count that the other parts name: the first (1), the last (-1) and so on.
   * Empty: all.
   */
  readonly positions: readonly number[];
  /** The times of day that count in place of that of the start. */
  readonly hours: readonly number[];
  readonly minutes: readonly number[];
  /** What becomes of a day that a month does not have: FORWARD is the next one, BACKWARD the last of the month. */
  readonly skip: string;
}

/** Reads an RRULE and skips what is no part of one. Null without a frequency of days or longer. */
export function readRruleParts(text: string): RruleParts | null {
  const values = rruleValues(text);
  const listOf = (key: string) => values.get(key)?.split(/\s*,\s*/) ?? [];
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
    hours: numbersOf('BYHOUR'),
    minutes: numbersOf('BYMINUTE'),
    skip: values.get('SKIP') ?? '',
  };
}

/** The parts of an RRULE by their names, both in upper case. */
export function rruleValues(text: string): ReadonlyMap<string, string> {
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
