/*
 * Turns a recurrence rule into the flat repeat fields of a cloud row and back. Writing puts the
 * rule's type, days and one end into those fields, and cloudRecurrenceOf reduces a rule with two
 * ends to the one reached first. Reading goes in two steps: readRepeatFields builds a rule from
 * the flat fields, and mergeCloudRecurrence lays the whole rule from `ext_data` over such a rule.
 * The two directions must agree on type numbers, on lunar end dates and on the values that stand
 * for nothing.
 */
import { Month, Weekday } from '../../app_state/enumerations.ts';
import { decodeJsonObject, isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { looseInteger } from '../../base/text/loose_numbers.ts';
import { isSet, parseInteger, textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { lunarToSolar } from '../../calendar_core/lunar/lunar_to_solar.ts';
import { untilEndOfDay } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { type MonthlyRule, RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';

// The cloud has a repeat twice: in these flat fields, which say most of it, and whole in `ext_data.recurrence`.

const workdays: readonly Weekday[] = ['mo', 'tu', 'we', 'th', 'fr'];
const weekend: readonly Weekday[] = ['sa', 'su'];
/**
 * The highest type that readPattern has a case for. A new case there must raise this too, or
 * mergeCloudRecurrence refuses rows of that type that carry no whole rule.
 */
const lastRepeatType = 8;
const unknownRepeat = '重复方式来自更新的版本，更新后即可查看';

/** The rule as the cloud takes it: with one end, the one that comes first. */
export function cloudRecurrenceOf(item: RepeatingItem, expander: RecurrenceExpander): RecurrenceRule | null {
  const { start, recurrence: rule } = item;
  // With one end or none, or without a start to count from, there is nothing to compare.
  if (!rule?.count || !rule.until || !start) return rule;
  // Days that are skipped count too.
  const later = expander.expandDays(item, start, untilEndOfDay(rule.until), { ignoreSkipRules: true }).length;
  // The added 1 is the start itself. With 4 later days up to `until` and a count of 10, 5 < 10, so
  // the date comes first and the count goes. With a count of 5 the two tie, and the date goes.
  return rule.copyWith(later + 1 < rule.count ? { count: null } : { until: null });
}

export function writeRepeatFields(
  rule: RecurrenceRule | null,
  start: DateTime | null,
  specialData: SpecialDateData | null,
): JsonObject {
  // `weekday` counts from 1 and Weekday.at from 0. Without a rule the list is empty, so all seven
  // flags become '0'.
  const ownWeekday = rule && start ? [Weekday.at(start.weekday - 1)] : [];
  const weekdays = rule?.byWeekdays?.length ? rule.byWeekdays : ownWeekday;
  // A count hides the date here, just as readRepeatFields ignores the date once the count is above
  // 0.
  const until = rule && !rule.count ? rule.until : null;
  // The end of a lunar item is written in lunar numbers, because readUntil takes it through
  // lunarToSolar. A leap month is negative in LunarDate: -6 is stored as month 6 with the leap
  // flag set.
  const lunarUntil = until && specialData?.isLunar ? LunarDate.fromSolar(until) : null;
  return {
    repeat_type: rule ? repeatTypeOf(rule) : 0,
    repeat_every: rule?.interval ?? 1,
    repeat_week_days: Weekday.values.map(day => (weekdays.includes(day) ? '1' : '0')).join(','),
    ...monthFields(rule, start, specialData),
    repeat_end_count: rule?.count ?? 0,
    repeat_end_year: lunarUntil?.year ?? until?.year ?? 0,
    repeat_end_month: Math.abs(lunarUntil?.month ?? until?.month ?? 0),
    repeat_end_day: lunarUntil?.day ?? until?.day ?? 0,
    repeat_end_leap_month: lunarUntil !== null && lunarUntil.month < 0,
  };
}

function repeatTypeOf({ frequency, interval, byWeekdays, dateFilter }: RecurrenceRule): number {
  // The order of the days does not matter, but the interval does: Monday to Friday in every second
  // week stays type 2.
  const isExactly = (days: readonly Weekday[]) =>
    interval === 1 && byWeekdays?.length === days.length && days.every(day => byWeekdays.includes(day));
  switch (frequency) {
    case 'daily':
      return dateFilter === 'legalWorkday' ? 7 : dateFilter === 'legalHoliday' ? 8 : 1;
    case 'weekly':
      return isExactly(workdays) ? 5 : isExactly(weekend) ? 6 : 2;
    case 'monthly':
      return 3;
    case 'yearly':
      return 4;
  }
}

function monthFields(
  rule: RecurrenceRule | null,
  start: DateTime | null,
  specialData: SpecialDateData | null,
): JsonObject {
  const monthly = rule?.monthlyType;
  // The list of days must stay empty here, since readMonthlyRule looks at it first and would never
  // get to the weekday.
  if (monthly?.type === 'MonthlyWeekday') {
    return {
      repeat_month_days: '',
      repeat_month_week_ordinal: monthly.weekNumber,
      repeat_month_week_day: Weekday.indexOf(monthly.weekday),
    };
  }
  const lunarDay = specialData?.isLunar ? specialData.lunarDay : null;
  // The lunar day goes before the days of the rule, and those before the day of the start. Daily
  // and weekly rules get a day as well, which readPattern does not look at for them.
  const days = lunarDay !== null ? [lunarDay] : (monthly?.days ?? (start ? [start.day] : []));
  return {
    repeat_month_days: rule ? days.join(',') : '',
    repeat_month_week_ordinal: 0,
    repeat_month_week_day: -1,
  };
}

/**
 * The rule that the flat fields tell. Null when they say that the item does not repeat, or in a way that this version
 * does not know.
 */
export function readRepeatFields(
  row: JsonObject,
  start: DateTime,
  specialData: SpecialDateData | null,
): RecurrenceRule | null {
  const pattern = readPattern(row, start, specialData);
  if (!pattern) return null;
  const count = looseInteger(row.repeat_end_count);
  const skip = recurrenceSkipOf(row);
  return new RecurrenceRule({
    ...pattern,
    interval: parseInteger(row.repeat_every) ?? 1,
    count,
    until: count > 0 ? null : readUntil(row, specialData),
    skipHolidays: skip.skipHolidays === true,
    skipAdjustedWorkdays: skip.skipAdjustedWorkdays === true,
  });
}

type Pattern = Pick<RecurrenceRule, 'frequency'> &
  Partial<Pick<RecurrenceRule, 'byWeekdays' | 'byMonths' | 'monthlyType' | 'dateFilter'>>;

function readPattern(row: JsonObject, start: DateTime, specialData: SpecialDateData | null): Pattern | null {
  // Types 5 to 8 say all about their days, so `repeat_week_days` is read for type 2 alone.
  switch (looseInteger(row.repeat_type)) {
    case 1:
      return { frequency: 'daily' };
    case 2:
      return { frequency: 'weekly', byWeekdays: readWeekdays(row.repeat_week_days, start) };
    case 3:
      return { frequency: 'monthly', monthlyType: readMonthlyRule(row, start, specialData) };
    case 4: {
      const monthlyType = readMonthlyRule(row, start, specialData);
      // No flat field holds the month of a yearly repeat, so it is taken from the start.
      return { frequency: 'yearly', byMonths: [Month.at(start.month - 1)], monthlyType };
    }
    case 5:
      return { frequency: 'weekly', byWeekdays: workdays };
    case 6:
      return { frequency: 'weekly', byWeekdays: weekend };
    case 7:
      return { frequency: 'daily', dateFilter: 'legalWorkday' };
    case 8:
      return { frequency: 'daily', dateFilter: 'legalHoliday' };
    default:
      // Both 0 and an unknown number end here. mergeCloudRecurrence tells them apart by looking at
      // the number again.
      return null;
  }
}

function readWeekdays(value: unknown, start: DateTime): readonly Weekday[] {
  const flags = typeof value === 'string' ? value.split(',') : [];
  // '1,0,1,0,0,0,0' gives the first and third weekday. A list of another length, or one without a
  // '1', falls back to the weekday of the start.
  const days = flags.length === 7 ? Weekday.values.filter((_, place) => flags[place] === '1') : [];
  return days.length > 0 ? days : [Weekday.at(start.weekday - 1)];
}

function readMonthlyRule(row: JsonObject, start: DateTime, specialData: SpecialDateData | null): MonthlyRule {
  const days = parseMonthDays(row.repeat_month_days);
  if (days.length > 0) return { type: 'MonthlyDay', days };
  const weekNumber = looseInteger(row.repeat_month_week_ordinal);
  const weekday = Weekday.values[parseInteger(row.repeat_month_week_day) ?? -1];
  // An ordinal of 0 or a weekday of -1, as monthFields writes them beside a list of days, rules
  // this form out.
  if (weekNumber !== 0 && weekday) return { type: 'MonthlyWeekday', weekNumber, weekday };
  const lunarDay = specialData?.isLunar ? specialData.lunarDay : null;
  return { type: 'MonthlyDay', days: [lunarDay ?? start.day] };
}

/**
 * Reads the days of a month from a number, a list or the text of either; -1 is the last day. What is no such day is
 * left out.
 */
function parseMonthDays(value: unknown): readonly number[] {
  const days = listOfDays(value).map(looseInteger);
  // From 1, 15, 15 and 40 remain 1 and 15. Negative days down to -31 pass too.
  return [...new Set(days.filter(day => day !== 0 && Math.abs(day) <= 31))];
}

function listOfDays(value: unknown): readonly unknown[] {
  if (Array.isArray(value)) return value;
  if (typeof value === 'number') return [value];
  const text = textForm(value)?.trim() ?? '';
  try {
    // '[1,15]' is parsed and goes through again as an array. Bracketed text that is not JSON is
    // split at its commas instead.
    if (text.startsWith('[') && text.endsWith(']')) return listOfDays(JSON.parse(text));
  } catch {}
  return text.split(',');
}

function readUntil(row: JsonObject, specialData: SpecialDateData | null): DateTime | null {
  const [year = 0, month = 0, day = 0] = [row.repeat_end_year, row.repeat_end_month, row.repeat_end_day].map(
    looseInteger,
  );
  // writeRepeatFields puts 0 in all three for a rule without an end date.
  if (year < 1 || month < 1 || day < 1) return null;
  const isLeapMonth = isSet(row.repeat_end_leap_month);
  const solar = specialData?.isLunar ? lunarToSolar(year, month, day, isLeapMonth) : null;
  // The last millisecond of the day keeps an occurrence at any hour of that day within the end.
  return (solar ?? DateTime.wall(year, month, day)).with({
    hour: 23,
    minute: 59,
    second: 59,
    millisecond: 999,
  });
}

/**
 * What the whole rule says holds; what it leaves open comes from the flat fields. Fails for a repeat that only a later
 * version knows: read as another one, it would go back to the cloud as that.
 */
export function mergeCloudRecurrence(rule: RecurrenceRule | null, row: JsonObject): RecurrenceRule | null {
  const whole = decodeJsonObject(row.ext_data)?.recurrence;
  if (!isJsonObject(whole)) {
    // For such a row the given rule is null, which would otherwise pass for an item that does not
    // repeat.
    if (looseInteger(row.repeat_type) > lastRepeatType) throw new Error(unknownRepeat);
    return rule;
  }
  try {
    const { monthlyType, byWeekdays, byMonths } = rule?.toJson() ?? {};
    // Later spreads win: three flat fields at the bottom, the whole rule over them, the skip flags
    // on top. Interval and ends are not filled in from the flat fields.
    return RecurrenceRule.fromJson({
      ...(rule && { monthlyType, byWeekdays, byMonths }),
      ...whole,
      ...recurrenceSkipOf(row),
    });
  } catch {
    throw new Error(unknownRepeat);
  }
}

function recurrenceSkipOf(row: JsonObject): JsonObject {
  const { recurrenceSkip, recurrence } = decodeJsonObject(row.ext_data) ?? {};
  // Without a block of their own, the skip flags are looked for in the whole rule.
  const skip = recurrenceSkip ?? recurrence;
  return isJsonObject(skip) ? skip : {};
}
