import { FrequencyType } from '../app_state/enumerations.ts';
import type { DateTime } from '../base/time/date_time.ts';
import { microsPerHour } from '../base/time/duration.ts';
import type { Statement } from '../platform/sqlite.ts';

/** A range of days, both ends included. */
export type Days = readonly [firstDay: DateTime, lastDay: DateTime];

/**
 * SQL for the last day on which an item may show, as a text. Texts behind all dates stand for items that go on: "~" and
 * the last day when it is not over on the day on which it begins, "~~" for what goes on for ever, "~~~" for what may
 * also show before its start. A rule that ends in another millennium or is written in another way is taken to go on for
 * ever.
 */
const lastShown = `CASE
  WHEN specialData > '' OR categoryId = 'default_category_anniversary' THEN '~~~'
  WHEN ifnull(recurrence, '') = '' THEN
    CASE WHEN substr("end", 1, 10) > substr(start, 1, 10) THEN '~' || "end" ELSE start END
  WHEN instr(recurrence, '"until":"2') AND substr("end", 1, 10) = substr(start, 1, 10)
    THEN '~' || max(start, substr(recurrence, instr(recurrence, '"until":"') + 9, 10) || '~')
  ELSE '~~' END`;

const frequencyIs = (frequency: FrequencyType) =>
  `recurrence GLOB '{"frequency":${FrequencyType.indexOf(frequency)},*'`;

/** SQL that tells whether a list of the repeat rule is missing, or names only the day of the start. */
const namesOnly = (key: string, value: string) =>
  `(instr(recurrence, '"${key}":null') OR instr(recurrence, '"${key}":[' || (${value}) || ']'))`;

const weekday = "strftime('%w', substr(start, 1, 10))";
const [month, day] = ['substr(start, 6, 2)', 'substr(start, 9, 2)'];

/**
 * SQL for the day of the week, month or year on which an item returns, such as "w4,", "-24," or "-12-24,". It compares
 * texts, which takes half the time of JSON; a rule that is written in another way is taken to return on any day.
 */
const returnsOn = `CASE
  WHEN substr("end", 1, 10) <> substr(start, 1, 10) OR ifnull(endTimezone, startTimezone) IS NOT startTimezone THEN NULL
  WHEN ${frequencyIs('weekly')} THEN CASE WHEN ${namesOnly('byWeekdays', `(${weekday} + 6) % 7`)} THEN 'w' || ${weekday} || ',' END
  WHEN instr(recurrence, '"monthlyType":null') OR instr(recurrence, '"days":[' || (${day} + 0) || ']') THEN CASE
    WHEN ${frequencyIs('monthly')} THEN '-' || ${day} || ','
    WHEN ${frequencyIs('yearly')} AND ${namesOnly('byMonths', `${month} - 1`)} THEN '-' || ${month} || '-' || ${day} || ','
  END END`;

/**
 * Creates the index that tells the days of an item without a look at its row. It uses only functions that every SQLite
 * has: one that lacks a function of an index cannot open the file.
 */
export function indexOfDays(table: string): readonly Statement[] {
  return [
    { sql: `CREATE INDEX IF NOT EXISTS ${table}_by_days ON ${table} (${lastShown}, start, ${returnsOn})` },
    // The index of earlier versions.
    { sql: `DROP INDEX IF EXISTS ${table}_by_last_day` },
  ];
}

/**
 * SQL for the ids of items that may show on some days; `valuesOfDays` gives its values. These are two searches in the
 * index, which a single one with OR would not be.
 */
export function idsOfDays(table: string): string {
  return `SELECT rowid FROM ${table} WHERE ${lastShown} >= ? AND ${lastShown} < ? UNION ALL
    SELECT rowid FROM ${table} WHERE ${lastShown} >= ?
      AND (${lastShown} = '~~~' OR start < ? AND ifnull(instr(?, ${returnsOn}), 1))`;
}

export function valuesOfDays([firstDay, lastDay]: Days): readonly string[] {
  // The date that a clock with this offset shows at that instant.
  const dateIn = (time: DateTime, offset: number) => time.toUtc().add(offset * microsPerHour).date;
  const [first, last] = [dateIn(firstDay, -12), dateIn(lastDay.addDays(1), 14)];
  // A span of a year or more has every day of the year.
  const dayCount = Math.min(last.daysSince(first) + 1, 366);
  const dates = Array.from({ length: dayCount }, (_, days) => first.addDays(days));
  const days = dates.map(date => `${date.formatDateKey().slice(4)},`);
  // In a month without their day, items of the 29th to 31st return on another one, and so do those of 29 February.
  if (days.some(day => /-(28|29|30),/.test(day))) days.push('-29,', '-30,', '-31,');
  if (days.includes('-03-01,')) days.push('-02-29,');
  days.push(...dates.slice(0, 7).map(({ weekday }) => `w${weekday % 7},`));
  // The end of a rule may be written as an instant in UTC, whose date is the day before.
  const [from, end] = [first.addDays(-1).formatDateKey(), last.addDays(1).formatDateKey()];
  return [from, end, `~${from}`, end, days.join('')];
}
