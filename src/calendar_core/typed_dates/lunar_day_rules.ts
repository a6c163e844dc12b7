/*
 * Turns words for a day of the Chinese lunar calendar into a solar date, with the lunar data by
 * which that day can return. Sticky patterns hand their groups to readers, and a reader that
 * returns null lets the next rule try. A named year is converted directly; without one, the search
 * runs forward from a first allowed day.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { LunarDate } from '../lunar/lunar_date.ts';
import { lunarToSolar } from '../lunar/lunar_to_solar.ts';
import { lunarYearOf } from '../lunar/lunar_year_of.ts';
import { SpecialDateData } from '../recurrence/special_date_data.ts';
import type { DayContext, NamedDay } from './named_day.ts';
import { parseNumberOrNumeral, yearOf } from './numerals.ts';
import { type Groups, type PatternRule, rule } from './pattern_rules.ts';
import { next } from './weekday_lists.ts';

const year = String.raw`(?:(?<year>\d{4}|[今明后])年)?`;
const month = '(?<leap>闰?)(?<month>正|冬|腊|十[一二]?|[二三四五六七八九])月';
const early = '初[一二三四五六七八九十]';
const late = '廿[一二三四五六七八九]?';
/**
 * 三十 stands before the single digits because alternation takes the first fit: it would otherwise
 * stop after 三.
 */
const numbered = '二?十[一二三四五六七八九]?|三十|[一二三四五六七八九]';
export const someLunarDay = `${early}|${late}|${numbered}`;

/** The name of the lunar calendar, with a year or without: 农历2027年, 2027年农历. */
const lunar = `(?:${year}[农阴旧]历|[农阴旧]历${year.replace('year', 'lunar_year')})`;

export const lunarDayRules: readonly PatternRule<NamedDay, DayContext>[] = [
  rule('除夕|大?年三十', (_, { from }) => nextLunarDay(12, 30, false, from)),
  // 年初二 of 年初二回娘家 is a day, that of 明年初二 is none.
  rule(String.raw`(?:大|(?<![一-龥\d]))年(?<day>${early})`, ({ day }, { from }) =>
    nextLunarDay(1, dayNumber(day), false, from),
  ),
  rule(`${lunar}${month}(?<day>${early}|${late}|${numbered})日?`, readDate),
  rule(String.raw`${lunar}(?<month>\d{1,2})月(?<day>初?\d{1,2})[日号]?`, readDate),
  rule(`${next}月(?<day>${early}|${late})`, ({ next = '', day }, { today }) => {
    // Goes back to the first of the lunar month: on the 18th that is 17 days. 下 then adds 29 days
    // and lands on the 30th or the next first, so a search for 初五 cannot hit the current month.
    const thisMonth = today.addDays(1 - (LunarDate.fromSolar(today)?.day ?? 1));
    const monthsLater = next.startsWith('下') ? next.length : 0;
    // A lunar month has at least 29 days.
    return nextDayOfMonths([dayNumber(day)], thisMonth.addDays(monthsLater * 29));
  }),
  // Where nobody names the lunar calendar, it shows in words that the other one does not have.
  rule(`${year}${month}(?<day>${early}|${late})`, readDate),
  rule(`${year}(?<month>正|冬|腊)月(?<day>${numbered})`, readDate),
  rule('(?<month>八)月(?<day>十五)(?![日号])', readDate),
  rule(String.raw`${year}(?<month>\d{1,2})月(?<day>${early}(?!年|班|毕)|${late})`, readDate),
  rule(`(?<day>${early})`, ({ day }, { from }) => nextDayOfMonths([dayNumber(day)], from)),
];

/** The next day that has one of these numbers in its lunar month. */
export function nextDayOfMonths(days: readonly number[], from: DateTime): NamedDay | null {
  // Counts `from` itself. These 31 days contain each number up to 29, but may miss 30 when a month
  // is short; the result is then null.
  for (let offset = 0; offset <= 30; offset++) {
    const date = from.addDays(offset);
    const lunar = LunarDate.fromSolar(date);
    if (lunar && days.includes(lunar.day)) return namedLunarDay(date, Math.abs(lunar.month), lunar.day);
  }
  return null;
}

export function lunarMonthNumber(text = ''): number {
  return { 正: 1, 冬: 11, 腊: 12 }[text] ?? parseNumberOrNumeral(text) ?? 0;
}

/**
 * 初五 gives 5, 廿 gives 20 and 廿三, read as 二十三, gives 23. Missing or unreadable text gives 0.
 */
export function dayNumber(text = ''): number {
  return parseNumberOrNumeral(text.replace('初', '').replace('廿', '二十')) ?? 0;
}

/**
 * The year may stand on either side of the calendar's name. 明 counts from the lunar year of
 * `today`, and a named year may give a day before `from`.
 */
function readDate(
  { year, lunar_year: lunarYear = year, leap, month, day }: Groups,
  { today, from }: DayContext,
): NamedDay | null {
  const number = lunarMonthNumber(month);
  const isLeap = leap === '闰';
  if (!lunarYear) return nextLunarDay(number, dayNumber(day), isLeap, from);
  const date = lunarToSolar(yearOf(lunarYear, lunarYearOf(today)), number, dayNumber(day), isLeap);
  return date && namedLunarDay(date, number, dayNumber(day), isLeap);
}

/**
 * Tries two lunar years, so a leap month that occurs in neither gives null.
 */
function nextLunarDay(month: number, day: number, isLeapMonth: boolean, from: DateTime): NamedDay | null {
  const year = lunarYearOf(from);
  const dates = [year, year + 1].map(each => lunarToSolar(each, month, day, isLeapMonth));
  const date = dates.find(each => each && each.epochDay >= from.epochDay);
  return date ? namedLunarDay(date, month, day, isLeapMonth) : null;
}

function namedLunarDay(date: DateTime, month: number, day: number, isLeapMonth = false): NamedDay {
  // The year comes from the date found, which may lie in the lunar year after that of `from`.
  const specialData = new SpecialDateData({
    isLunar: true,
    isLeapMonth,
    endLeapMonth: isLeapMonth,
    originYear: lunarYearOf(date),
    lunarMonth: month,
    lunarDay: day,
  });
  return { date, specialData };
}
