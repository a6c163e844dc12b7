/*
 * Turns the three numbers of a holiday into its dates in a solar year and into a text that says
 * when it returns. Both paths switch on the type, and for variation holidays both go through
 * variationRuleOf, so dates and text rest on one reading of the numbers. Nothing is kept between
 * calls; HolidayCalendar does that for its years.
 */
import { DateTime } from '../../base/time/date_time.ts';
import { easterSunday, nthWeekdayAfter, nthWeekdayOfMonth } from '../days/calendar_dates.ts';
import { monthDayText } from '../days/date_texts.ts';
import { weekdayLabel } from '../days/weeks.ts';
import { lunarDayName, lunarMonthName } from '../lunar/lunar_texts.ts';
import { lunarToSolar } from '../lunar/lunar_to_solar.ts';
import { solarTermsOfYear } from '../lunar/solar_terms.ts';
import type { HolidayItem } from './holiday_item.ts';

/** What the numbers of a `variation` holiday mean. */
export type VariationRule =
  | { readonly kind: 'weekday'; readonly month: number; readonly ordinal: number; readonly weekday: number }
  | { readonly kind: 'solarTerm'; readonly term: string; readonly ordinal: number; readonly weekday: number }
  | { readonly kind: 'easter' };

export function variationRuleOf({ name, year, month, day }: HolidayItem): VariationRule {
  const ordinal = month;
  // Sunday may be stored as 0 or 7; from here on it is 7.
  const weekday = day || 7;
  if (year > 0) return { kind: 'weekday', month: year, ordinal, weekday };
  // The name counts only for negative years, as a positive one has already been taken as a month.
  if (year === 0 || name === '复活节') return { kind: 'easter' };
  // Year -1 gives index 0, -2 index 1 and -3 index 2. A year such as -9 matches no term, and the
  // holiday then has neither dates nor text.
  return { kind: 'solarTerm', term: ['春分', '秋分', '清明'][-1 - year] ?? '', ordinal, weekday };
}

/** The days of a holiday in a solar year: none, one, or two of a lunar day that comes in January and in December. */
export function holidayDatesInYear(holiday: HolidayItem, year: number): readonly DateTime[] {
  const { type, month, day } = holiday;
  switch (type) {
    case 'solar':
      return [DateTime.wall(year, month, day)];
    case 'lunar':
      // The last lunar months reach into the next solar year, so two lunar years are tried. For
      // 12/8 in 2025, lunar 2024 gives 2025-01-07, while the day of lunar 2025 falls in 2026 and
      // is dropped.
      return [year - 1, year]
        .flatMap(lunarYear => lunarToSolar(lunarYear, month, day) ?? [])
        .filter(date => date.year === year);
    case 'variation': {
      const date = variationDate(variationRuleOf(holiday), year);
      return date ? [date] : [];
    }
    case 'remember':
      // Such a day never reaches the holiday calendar, even when enabled.
      return [];
  }
}

function variationDate(rule: VariationRule, year: number): DateTime | null {
  if (rule.kind === 'easter') return easterSunday(year);
  const { ordinal, weekday } = rule;
  if (rule.kind === 'weekday') return nthWeekdayOfMonth(year, rule.month, ordinal, weekday);
  const termDay = solarTermsOfYear(year).find(({ name }) => name === rule.term)?.start.date;
  if (!termDay) return null;
  // Ordinal 0 stands for the day of the term itself, and negative ones other than -1 are treated
  // alike. With ordinal 1 and Sunday, 春分 on 2025-03-20 leads to 03-23.
  return ordinal === -1 ? termDay.addDays(-1) : nthWeekdayAfter(termDay, Math.max(ordinal, 0), weekday);
}

/**
 * The place in the list is the number, so ordinal 2 reads 二. Ordinals outside it find no numeral.
 */
const numerals = ['〇', '一', '二', '三', '四', '五', '六', '七', '八', '九', '十'];

/** When a holiday returns, in words: 每年10月1日, 每年正月初一, 每年5月第二个星期日. */
export function holidayRuleText(holiday: HolidayItem): string {
  const { type, month, day } = holiday;
  switch (type) {
    case 'solar':
      return `每年${monthDayText(holiday)}`;
    case 'lunar':
      return `每年${lunarMonthName(month)}${lunarDayName(day)}`;
    case 'variation':
      return variationText(variationRuleOf(holiday));
    case 'remember':
      return '';
  }
}

function variationText(rule: VariationRule): string {
  if (rule.kind === 'easter') return '每年春分月圆之后第一个星期日';
  const { ordinal } = rule;
  const weekday = weekdayLabel(rule.weekday, '星期');
  const numeral = numerals[ordinal] ?? '';
  if (rule.kind === 'weekday') {
    // Counting from the end has words of its own, since negative ordinals have no numeral.
    const place = ordinal === -1 ? '最后一个' : ordinal === -2 ? '倒数第二个' : `第${numeral}个`;
    return `每年${rule.month}月${place}${weekday}`;
  }
  if (rule.term === '') return '';
  // The weekday is named only for a positive ordinal; on the term's day or the day before it, it
  // plays no part.
  if (ordinal > 0) return `每年${rule.term}节气后第${numeral}个${weekday}`;
  return `每年${rule.term}节气${ordinal === -1 ? '前一天' : ''}`;
}
