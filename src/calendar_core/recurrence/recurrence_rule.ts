import { FrequencyType, Month, RecurrenceDateFilter, Weekday } from '../../app_state/enumerations.ts';
import { type Changes, changedFields, type FieldsOf } from '../../base/record/record_fields.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { parseInteger, readExactDate, readInteger, readList } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';

export interface MonthlyDay {
  readonly type: 'MonthlyDay';
  /** The days of the month: 1 to 31, or -1 to -31 counted back from its last day. */
  readonly days: readonly number[];
}

export interface MonthlyWeekday {
  readonly type: 'MonthlyWeekday';
  /** Which of these weekdays in the month: 2 for the second Tuesday, -1 for the last one. */
  readonly weekNumber: number;
  readonly weekday: Weekday;
}

export type MonthlyRule = MonthlyDay | MonthlyWeekday;

type RecurrenceRuleFields = FieldsOf<RecurrenceRule>;

/** How an item repeats. Its own start is the first occurrence. */
export class RecurrenceRule {
  readonly frequency: FrequencyType;
  /** Every so many days, weeks, months or years; at least 1. */
  readonly interval: number;
  readonly byWeekdays: readonly Weekday[] | null;
  readonly weekStart: Weekday;
  readonly monthlyType: MonthlyRule | null;
  readonly byMonths: readonly Month[] | null;
  readonly until: DateTime | null;
  /** How many occurrences there are, the first one included; at least 1. */
  readonly count: number | null;
  readonly dateFilter: RecurrenceDateFilter | null;
  /** The two skip modes have no effect beside a date filter. */
  readonly skipHolidays: boolean;
  readonly skipAdjustedWorkdays: boolean;

  constructor(values: Changes<RecurrenceRuleFields> & Pick<RecurrenceRuleFields, 'frequency'>) {
    const { interval = 1, byWeekdays, byMonths, count } = values;
    this.frequency = values.frequency;
    this.interval = Math.max(interval, 1);
    this.byWeekdays = byWeekdays ? distinctValues(byWeekdays) : null;
    this.weekStart = values.weekStart ?? 'mo';
    this.monthlyType = normalizeMonthlyRule(values.monthlyType ?? null);
    this.byMonths = byMonths ? distinctValues(byMonths) : null;
    this.until = values.until ?? null;
    this.count = count && count > 0 ? count : null;
    this.dateFilter = values.dateFilter ?? null;
    this.skipHolidays = values.skipHolidays ?? false;
    this.skipAdjustedWorkdays = values.skipAdjustedWorkdays ?? false;
  }

  copyWith(changes: Changes<RecurrenceRuleFields>): RecurrenceRule {
    return new RecurrenceRule(changedFields<RecurrenceRuleFields>(this, changes));
  }

  /**
   * The rule as other calendars can hold it: they know no statutory days, for them a workday is one from Monday to
   * Friday.
   */
  withoutDateFilter(): RecurrenceRule {
    const { frequency, dateFilter } = this;
    if (!dateFilter) return this;
    if (frequency !== 'daily') return this.copyWith({ dateFilter: null });
    const byWeekdays = dateFilter === 'legalWorkday' ? Weekday.values.slice(0, 5) : Weekday.values.slice(5);
    return this.copyWith({ frequency: 'weekly', interval: 1, byWeekdays, dateFilter: null });
  }

  toJson(): JsonObject {
    return {
      frequency: FrequencyType.indexOf(this.frequency),
      interval: this.interval,
      byWeekdays: this.byWeekdays?.map(weekday => Weekday.indexOf(weekday)) ?? null,
      weekStart: Weekday.indexOf(this.weekStart),
      monthlyType: writeMonthlyRule(this.monthlyType),
      byMonths: this.byMonths?.map(month => Month.indexOf(month)) ?? null,
      until: this.until?.toIso() ?? null,
      count: this.count,
      dateFilter: this.dateFilter && RecurrenceDateFilter.indexOf(this.dateFilter),
      skipHolidays: this.skipHolidays,
      skipAdjustedWorkdays: this.skipAdjustedWorkdays,
    };
  }

  /** Reads a rule. Fails when a value is of the wrong kind: an item must not lose its repeat unnoticed. */
  static fromJson(json: JsonObject): RecurrenceRule {
    return new RecurrenceRule({
      frequency: FrequencyType.at(json.frequency),
      interval: readInteger(json.interval) ?? 1,
      byWeekdays: readList(json.byWeekdays)?.map(index => Weekday.at(index)),
      weekStart: Weekday.at(json.weekStart ?? 0),
      monthlyType: readMonthlyRule(json.monthlyType),
      byMonths: readList(json.byMonths)?.map(index => Month.at(index)),
      until: readExactDate(json.until),
      count: readInteger(json.count),
      dateFilter: RecurrenceDateFilter.read(json.dateFilter),
      skipHolidays: json.skipHolidays === true,
      skipAdjustedWorkdays: json.skipAdjustedWorkdays === true,
    });
  }
}

function readMonthlyRule(value: unknown): MonthlyRule | null {
  if (!isJsonObject(value)) return null;
  const { type, days, weekNumber, weekday } = value;
  if (type === 'MonthlyDay' && Array.isArray(days)) {
    return { type, days: days.flatMap((day: unknown) => parseInteger(day) ?? []) };
  }
  if (type !== 'MonthlyWeekday' || typeof weekday !== 'number') return null;
  const member = Weekday.read(weekday);
  return member && { type, weekNumber: readWeekNumber(weekNumber), weekday: member };
}

function readWeekNumber(value: unknown): number {
  const weekNumber = readInteger(value);
  if (weekNumber === null) throw new TypeError('A weekday of the month needs its number');
  return weekNumber;
}

function writeMonthlyRule(rule: MonthlyRule | null): JsonObject | null {
  return rule?.type === 'MonthlyWeekday'
    ? { ...rule, weekday: Weekday.indexOf(rule.weekday) }
    : rule && { ...rule };
}

function normalizeMonthlyRule(rule: MonthlyRule | null): MonthlyRule | null {
  if (rule?.type !== 'MonthlyDay') return rule;
  const days = distinctValues(rule.days.filter(day => day !== 0 && Math.abs(day) <= 31));
  return days.length > 0 ? { type: 'MonthlyDay', days } : null;
}

function distinctValues<Value>(values: readonly Value[]): readonly Value[] {
  return [...new Set(values)];
}
