import { type FrequencyType, Month, Weekday } from '../../app_state/enumerations.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, readDate, textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { daysInMonth } from '../../calendar_core/days/calendar_dates.ts';
import { untilEndOfDay } from '../../calendar_core/recurrence/occurrence_times.ts';
import { type MonthlyRule, RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { toTimeZone } from '../../calendar_core/time/zone_conversion.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';

/** What Outlook calls the days of the week, Monday first. */
const weekdayNames = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'];
const weekNumbers = new Map([
  ['first', 1],
  ['second', 2],
  ['third', 3],
  ['fourth', 4],
  ['last', -1],
]);
const leapYear = 2028;
const frequencies: ReadonlyMap<string, FrequencyType> = new Map([
  ['daily', 'daily'],
  ['weekly', 'weekly'],
  ['absolutemonthly', 'monthly'],
  ['relativemonthly', 'monthly'],
  ['absoluteyearly', 'yearly'],
  ['relativeyearly', 'yearly'],
]);

/**
 * Reads how a series repeats. Null when that cannot be read, or the app has no rule for it, such as for the last
 * workday of each month.
 */
export function ruleFromGraph(recurrence: unknown): RecurrenceRule | null {
  const { pattern, range } = isJsonObject(recurrence) ? recurrence : {};
  if (!isJsonObject(pattern)) return null;
  const type = nameOf(pattern.type);
  const frequency = frequencies.get(type);
  if (!frequency) return null;
  const weekdays = listOf(pattern.daysOfWeek).flatMap(name => weekdayFromGraph(name) ?? []);
  const isRelative = type.startsWith('relative');
  const month = Month.values[(parseInteger(pattern.month) ?? 0) - 1];
  const monthlyType = monthlyRuleFrom(pattern, isRelative, weekdays);
  if (isRelative && !monthlyType) return null;
  return new RecurrenceRule({
    frequency,
    interval: parseInteger(pattern.interval) ?? 1,
    byWeekdays: weekdays.length > 0 && frequency === 'weekly' ? weekdays : null,
    weekStart: weekdayFromGraph(pattern.firstDayOfWeek) ?? 'mo',
    monthlyType,
    byMonths: frequency === 'yearly' && month ? [month] : null,
    ...endFrom(isJsonObject(range) ? range : {}),
  });
}

/** A rule in the words of Outlook. `start` is on the clock of the event's zone. */
export function graphRecurrence(
  { startTimezone, startTimezoneDefinition }: CalendarEvent,
  rule: RecurrenceRule,
  start: DateTime,
  recurrenceTimeZone: string,
): JsonObject {
  const { until, count } = rule;
  const range = { startDate: start.formatDateKey(), recurrenceTimeZone };
  if (!until) {
    const end = count === null ? { type: 'noEnd' } : { type: 'numbered', numberOfOccurrences: count };
    return { pattern: graphPattern(rule, start), range: { ...range, ...end } };
  }
  const last = toTimeZone(untilEndOfDay(until), startTimezone, startTimezoneDefinition);
  const endDate = last.addDays(last.timeOfDay < start.timeOfDay ? -1 : 0).formatDateKey();
  return { pattern: graphPattern(rule, start), range: { ...range, type: 'endDate', endDate } };
}

/** The days on which an event repeats, in the words of Outlook. */
export function graphPattern(rule: RecurrenceRule, start: DateTime): JsonObject {
  const { frequency, interval, byWeekdays, weekStart, monthlyType, byMonths } = rule;
  if (frequency === 'daily') return { type: 'daily', interval };
  if (frequency === 'weekly') {
    const daysOfWeek = byWeekdays?.length
      ? byWeekdays.map(graphWeekday)
      : [weekdayNames[start.weekday - 1] ?? ''];
    return { type: 'weekly', interval, daysOfWeek, firstDayOfWeek: graphWeekday(weekStart) };
  }
  const [month] = byMonths ?? [];
  const inYear = frequency === 'yearly' && { month: month ? Month.indexOf(month) + 1 : start.month };
  const period = frequency === 'yearly' ? 'Yearly' : 'Monthly';
  if (monthlyType?.type !== 'MonthlyWeekday') {
    const day = monthlyType?.days[0] ?? start.day;
    // Where a month does not have this day, Outlook takes its last one.
    const dayOfMonth = day === -1 ? daysInMonth(leapYear, inYear ? inYear.month : 1) : day;
    return { type: `absolute${period}`, interval, ...inYear, dayOfMonth };
  }
  const { weekNumber, weekday } = monthlyType;
  const [index = 'first'] = [...weekNumbers].find(([, number]) => number === weekNumber) ?? [];
  return { type: `relative${period}`, interval, ...inYear, index, daysOfWeek: [graphWeekday(weekday)] };
}

function monthlyRuleFrom(
  { index, dayOfMonth, month }: JsonObject,
  isRelative: boolean,
  weekdays: readonly Weekday[],
): MonthlyRule | null {
  if (isRelative) {
    const weekNumber = weekNumbers.get(nameOf(index));
    const [weekday, ...others] = new Set(weekdays);
    if (!weekNumber || !weekday) return null;
    // The second of all seven is the second day of the month.
    if (others.length === 6) return { type: 'MonthlyDay', days: [weekNumber] };
    return others.length === 0 ? { type: 'MonthlyWeekday', weekNumber, weekday } : null;
  }
  // What falls on 29 February is on the 28th there in common years, not on 1 March.
  const isFebruary = parseInteger(month) === 2;
  const days = [dayOfMonth]
    .flat()
    .flatMap(day => parseInteger(day) || [])
    .map(day => (isFebruary && day > 28 ? -1 : day));
  return days.length > 0 ? { type: 'MonthlyDay', days } : null;
}

function endFrom({ type, endDate, numberOfOccurrences }: JsonObject) {
  return {
    until: type === 'endDate' ? (readDate(endDate)?.date ?? null) : null,
    count: type === 'numbered' ? parseInteger(numberOfOccurrences) : null,
  };
}

function weekdayFromGraph(name: unknown): Weekday | null {
  return Weekday.values[weekdayNames.indexOf(nameOf(name))] ?? null;
}

function graphWeekday(weekday: Weekday): string {
  return weekdayNames[Weekday.indexOf(weekday)] ?? '';
}

function nameOf(value: unknown): string {
  return textForm(value)?.toLowerCase() ?? '';
}

function listOf(value: unknown): readonly unknown[] {
  return Array.isArray(value) ? value : [];
}
