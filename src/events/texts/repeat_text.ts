/*
 * Puts a recurrence rule into Chinese words by joining three parts: which days, when it ends, and
 * what is skipped. The wording of the days is chosen by filter, then frequency, then lunar or
 * solar calendar. Days that the rule itself names come first; the start fills in what it leaves
 * open, and without a start that detail stays out.
 */
import { Month, Weekday } from '../../app_state/enumerations.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dateText } from '../../calendar_core/days/date_texts.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import { LunarDate } from '../../calendar_core/lunar/lunar_date.ts';
import { lunarDayName, lunarMonthName } from '../../calendar_core/lunar/lunar_texts.ts';
import type { PickedDate } from '../../calendar_core/lunar/picked_date.ts';
import type { MonthlyWeekday, RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import type { RepeatingItem } from '../../calendar_core/recurrence/repeating_item.ts';
import type { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { pickedDateOf } from '../special_days/special_dates.ts';

/** The start tells the days that a rule leaves open. An event or todo will do. */
type RepeatStart = Partial<Pick<RepeatingItem, 'start' | 'specialData'>>;

/** 每周的一、三、五，共10次. */
export function describeRecurrenceRule(rule: RecurrenceRule, item: RepeatStart = {}): string {
  if (isSingle(rule)) return '单次';
  const { start = null, specialData = null } = item;
  return daysText(rule, start, specialData) + endText(rule, specialData) + skipText(rule);
}

/** The repeat as forms name it, where the user may wonder whether the count takes in the first time. */
export function sheetRepeatLabel(rule: RecurrenceRule | null, item: RepeatStart): string {
  if (!rule) return '单次';
  // The note follows the skip text: 每周六，共3次，智能跳过休息日（含首次）.
  return describeRecurrenceRule(rule, item) + (rule.count === null ? '' : '（含首次）');
}

/**
 * Once is a plain daily rule with a count of 1. A weekly rule with that count keeps its full text,
 * 每周，共1次.
 */
function isSingle({ frequency, interval, count, until, byWeekdays, monthlyType }: RecurrenceRule): boolean {
  return (
    count === 1 &&
    !until &&
    interval === 1 &&
    frequency === 'daily' &&
    !byWeekdays?.length &&
    monthlyType === null
  );
}

function daysText(rule: RecurrenceRule, start: DateTime | null, data: SpecialDateData | null): string {
  const { frequency, interval, dateFilter } = rule;
  // A filter outranks the frequency, and its interval is written in days.
  if (dateFilter) {
    const days = dateFilter === 'legalWorkday' ? '法定工作日' : '法定节假日';
    return interval === 1 ? days : `每${interval}天的${days}`;
  }
  if (frequency === 'daily') return everyText(interval, '天');
  if (frequency === 'weekly') return weeklyText(rule, start);
  // Daily and weekly rules have returned by now, as their wording is the same in both calendars.
  // Lunar data without a start gets the solar wording.
  const lunarStart = data?.isLunar && start ? pickedDateOf(data, start) : null;
  if (frequency === 'monthly') return monthlyText(rule, start, lunarStart);
  return lunarStart ? lunarYearlyText(rule, lunarStart) : yearlyText(rule, start);
}

/**
 * The keys are weekday numbers, Monday being 1, sorted and joined.
 */
const weekParts: Readonly<Record<string, string>> = { 12345: '周一到周五', 67: '周六到周日' };

function weeklyText({ interval, byWeekdays }: RecurrenceRule, start: DateTime | null): string {
  const weekdays = (byWeekdays ?? []).map(weekday => Weekday.indexOf(weekday) + 1);
  // A copy is sorted, so the list of characters below keeps the order of the rule. For fr, tu, we,
  // th, mo the key is 12345.
  const weekPart = weekParts[[...weekdays].sort().join('')];
  if (interval === 1 && weekPart) return weekPart;
  const every = everyText(interval, '周');
  const characters = weekdays.map(weekday => weekdayLabel(weekday)).join('、');
  if (weekdays.length > 1) return `${every}的${characters}`;
  // One weekday gives 每周三, but 每2周的周三 with an interval.
  if (weekdays.length === 1) return every + (interval === 1 ? '' : '的周') + characters;
  return start ? every + (interval === 1 ? '' : '的') + weekdayLabel(start.weekday) : every;
}

function monthlyText(
  { interval, monthlyType }: RecurrenceRule,
  start: DateTime | null,
  lunarStart: PickedDate | null,
): string {
  const every = everyText(interval, '月', '个月');
  // Both kinds of start have a day. The lunar one goes first, so that 3 March 2025 gives 初四 and
  // not 3号.
  const days =
    monthlyType?.type === 'MonthlyWeekday'
      ? `的${weekdayOfMonthText(monthlyType)}`
      : monthDaysText(monthlyType?.days, lunarStart ?? start, lunarStart !== null);
  return every + days + (lunarStart?.isLeapMonth ? '(闰月)' : '');
}

function yearlyText({ interval, monthlyType, byMonths }: RecurrenceRule, start: DateTime | null): string {
  const every = everyText(interval, '年');
  const ownMonth = start ? [`${start.month}月`] : [];
  // Months named by the rule outrank the month of the start.
  const months = byMonths?.length ? byMonths.map(month => `${Month.indexOf(month) + 1}月`) : ownMonth;
  const monthsText = months.join('、');
  if (monthlyType?.type === 'MonthlyWeekday') return every + monthsText + weekdayOfMonthText(monthlyType);
  // Without a month the 的 is dropped too, so a bare yearly rule with no start reads 每年.
  return every + (monthsText && `的${monthsText}`) + monthDaysText(monthlyType?.days, start, false);
}

/**
 * The month comes from the lunar start; byMonths isn't read here.
 */
function lunarYearlyText({ interval, monthlyType }: RecurrenceRule, start: PickedDate): string {
  const month = lunarMonthName(start.month) + (start.isLeapMonth ? '(闰)' : '');
  const days =
    monthlyType?.type === 'MonthlyWeekday'
      ? weekdayOfMonthText(monthlyType)
      : monthDaysText(monthlyType?.days, start, true);
  return everyText(interval, '年') + month + days;
}

/** 每月, 每3个月. */
function everyText(interval: number, unit: string, countedUnit = unit): string {
  return interval === 1 ? `每${unit}` : `每${interval}${countedUnit}`;
}

/** 第2个周一, 最后一个周五. */
function weekdayOfMonthText({ weekNumber, weekday }: MonthlyWeekday): string {
  return `${describeRepeatOrdinal(weekNumber)}个${weekdayLabel(Weekday.indexOf(weekday) + 1, '周')}`;
}

/** The days of a month in words. A rule without days of its own means that of the start. */
function monthDaysText(
  days: readonly number[] | undefined,
  start: { readonly day: number } | null,
  isLunar: boolean,
): string {
  // With neither days nor a start, the text is empty.
  const numbers = days ?? (start ? [start.day] : []);
  return numbers.map(day => monthDayText(day, isLunar)).join('、');
}

/** 15号, 十五, 最后一天. */
function monthDayText(day: number, isLunar: boolean): string {
  if (day < 0) return `${describeRepeatOrdinal(day)}天`;
  // A day without a lunar name is written as its number.
  return isLunar ? lunarDayName(day) || String(day) : `${day}号`;
}

const ordinals: Readonly<Record<number, string>> = {
  [-5]: '倒数第五',
  [-4]: '倒数第四',
  [-3]: '倒数第三',
  [-2]: '倒数第二',
  [-1]: '最后一',
  1: '第1',
  2: '第2',
  3: '第3',
  4: '第4',
  5: '第5',
};

function describeRepeatOrdinal(number: number): string {
  // Numbers outside the table stay bare: 7 on a Monday gives 7个周一.
  return ordinals[number] ?? String(number);
}

function endText({ count, until }: RecurrenceRule, data: SpecialDateData | null): string {
  // A count wins over an until date when both are set.
  if (count !== null) return `，共${count}次`;
  if (!until) return '';
  const lastDay = until.toDeviceTime();
  const lunar = data?.isLunar ? LunarDate.fromSolar(lastDay) : null;
  // An end without a lunar date is written as a solar one, even for a lunar item.
  if (!lunar) return `，直到${dateText(lastDay)}`;
  // The leap mark comes from the item's data, not from the converted date, whose month loses its
  // sign before its name is looked up.
  const leapMark = data?.repeatEndLeapMonth ? '(闰)' : '';
  return `，直到${lunarMonthName(Math.abs(lunar.month))}${lunarDayName(lunar.day)}${leapMark}`;
}

function skipText({ skipHolidays, skipAdjustedWorkdays }: RecurrenceRule): string {
  if (skipHolidays) return skipAdjustedWorkdays ? '，智能跳过' : '，智能跳过休息日';
  return skipAdjustedWorkdays ? '，智能跳过工作日' : '';
}
