import type { DateTime } from '../../base/time/date_time.ts';
import { builtInHolidays } from '../festivals/built_in_holidays.ts';
import { holidayDatesInYear } from '../festivals/holiday_rule.ts';
import { solarTermsOfYear } from '../lunar/solar_terms.ts';
import type { NamedDay } from './named_day.ts';
import { someTime } from './time_rules.ts';
import { beforeDeed } from './weekday_lists.ts';

/** What people call them without 节. */
const shortNames: Readonly<Record<string, string>> = {
  国庆: '国庆节',
  五一: '劳动节',
  六一: '儿童节',
  端午: '端午节',
  中秋: '中秋节',
  重阳: '重阳节',
  七夕: '七夕节',
  元宵: '元宵节',
  清明: '清明节',
  圣诞: '圣诞节',
  小年: '北方小年',
};
const holidays = new Map(builtInHolidays().map(holiday => [holiday.name, holiday]));
/** 大雪 and 雨水 are mostly the weather. */
const solarTerms = ['立春', '春分', '立夏', '夏至', '立秋', '秋分', '立冬', '冬至'];
const names = [...holidays.keys(), ...Object.keys(shortNames), ...solarTerms];

/** A part of a pattern; what it finds is a name for `nextFestival`. */
export const someFestival = `(?:${names.join('|')})`;
/** 元旦晚上8点, 中秋节吃团圆饭晚上6点, 每周五聚餐到春节: elsewhere it is what something is about. */
export const festivalDay =
  `(?<festival>${someFestival})(?:(?:当天|那天)?(?=\\s*${someTime})` +
  `|(?<=每.*[到至]${someFestival})|(?<=^${someFestival})(?=${beforeDeed}.*${someTime}))`;

export function nextFestival(name = '', from: DateTime): NamedDay | null {
  const holiday = holidays.get(shortNames[name] ?? name);
  const datesIn = (year: number) =>
    holiday
      ? holidayDatesInYear(holiday, year)
      : solarTermsOfYear(year).flatMap(term => (term.name === name ? term.start.date : []));
  const date = [from.year, from.year + 1].flatMap(datesIn).find(each => !each.isBefore(from));
  return date ? { date } : null;
}
