import { FrequencyType } from '../app_state/enumerations.ts';
import type { DateTime } from '../base/time/date_time.ts';
import { microsPerHour } from '../base/time/duration.ts';
import type { Statement } from '../platform/sqlite.ts';

/** Both are included. */
export type Days = readonly [firstDay: DateTime, lastDay: DateTime];

/**
 * The last day on which an item may show, as a text. After all days comes what is not over on the day on which it begins:
 * "~" and the last day, "~~" for what goes on for ever, "~~~" for what may also show before its start. A rule that ends in
 * another millennium or is written in another way is taken to go on for ever.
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

/** Whether a list of the rule is missing or names only what the start says. */
const namesOnly = (key: string, value: string) =>
  `(instr(recurrence, '"${key}":null') OR instr(recurrence, '"${key}":[' || (${value}) || ']'))`;

const weekday = "strftime('%w', substr(start, 1, 10))";
const [month, day] = ['substr(start, 6, 2)', 'substr(start, 9, 2)'];

/**
 * Of what returns on its own day of each week, month or year: that day, such as "w4,", "-24," or "-12-24,". As texts, which
 * takes half the time of JSON: a rule that is written in another way is taken to return on any day.
 */
const returnsOn = `CASE
  WHEN substr("end", 1, 10) <> substr(start, 1, 10) OR ifnull(endTimezone, startTimezone) IS NOT startTimezone THEN NULL
  WHEN ${frequencyIs('weekly')} THEN CASE WHEN ${namesOnly('byWeekdays', `(${weekday} + 6) % 7`)} THEN 'w' || ${weekday} || ',' END
  WHEN instr(recurrence, '"monthlyType":null') OR instr(recurrence, '"days":[' || (${day} + 0) || ']') THEN CASE
    WHEN ${frequencyIs('monthly')} THEN '-' || ${day} || ','
    WHEN ${frequencyIs('yearly')} AND ${namesOnly('byMonths', `${month} - 1`)} THEN '-' || ${month} || '-' || ${day} || ','
  END END`;

/**
 * From which the days of an item are told without a look at its row. It takes only what every SQLite knows: one that lacks
 * a function of an index cannot open the file.
 */
export function indexOfDays(table: string): readonly Statement[] {
  return [
    { sql: `CREATE INDEX IF NOT EXISTS ${table}_by_days ON ${table} (${lastShown}, start, ${returnsOn})` },
    // An earlier one.
    { sql: `DROP INDEX IF EXISTS ${table}_by_last_day` },
  ];
}

/**
 * Selects the rows of items that may show on some days, which `valuesOfDays` gives it. These are two searches in the index,
 * which a single one with OR is not.
 */
export function idsOfDays(table: string): string {
  return `SELECT rowid FROM ${table} WHERE ${lastShown} >= ? AND ${lastShown} < ? UNION ALL
    SELECT rowid FROM ${table} WHERE ${lastShown} >= ?
      AND (${lastShown} = '~~~' OR start < ? AND ifnull(instr(?, ${returnsOn}), 1))`;
}

export function valuesOfDays([firstDay, lastDay]: Days): readonly string[] {
  // What clocks anywhere show in the meantime.
  const dateIn = (time: DateTime, offset: number) => time.toUtc().add(offset * microsPerHour).date;
  const [first, last] = [dateIn(firstDay, -12), dateIn(lastDay.addDays(1), 14)];
  // A year has all days.
  const dayCount = Math.min(last.daysSince(first) + 1, 366);
  const dates = Array.from({ length: dayCount }, (_, days) => first.addDays(days));
  const days = dates.map(date => `${date.formatDateKey().slice(4)},`);
  // What has no 31st or 29 February of its own returns on another day.
  if (days.some(day => /-(28|29|30),/.test(day))) days.push('-29,', '-30,', '-31,');
  if (days.includes('-03-01,')) days.push('-02-29,');
  days.push(...dates.slice(0, 7).map(({ weekday }) => `w${weekday % 7},`));
  // The end of a rule may be written as an instant, whose date is the one before.
  const [from, end] = [first.addDays(-1).formatDateKey(), last.addDays(1).formatDateKey()];
  return [from, end, `~${from}`, end, days.join('')];
}
