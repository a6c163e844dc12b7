import type { DateTime } from '../../base/time/date_time.ts';
import { builtInHolidays } from '../festivals/built_in_holidays.ts';
import { holidayDatesInYear, holidayRuleText } from '../festivals/holiday_rule.ts';
import { solarTermsOfYear } from '../lunar/solar_terms.ts';
import { someTime } from './time_rules.ts';
import { beforeDeed } from './weekday_lists.ts';

const holidays = new Map(builtInHolidays().map(holiday => [holiday.name, holiday]));
export const solarTermNames = solarTermsOfYear(2000).map(({ name }) => name);

/** Other names of festivals. Those behind the | mostly mean something else in a title. */
const otherNames: Readonly<Record<string, string>> = {
  春节: '| 过年 过大年 新年 新春 大年初一 年初一',
  劳动节: '五一 | 五一劳动节 五一国际劳动节',
  国庆节: '国庆 | 十一国庆节 十一国庆 十一',
  元旦: '| 元旦节 跨年',
  除夕: '| 大年三十 年三十 年夜饭 除夕夜',
  端午节: '端午',
  中秋节: '中秋 | 八月节',
  元宵节: '元宵 | 正月十五',
  七夕节: '七夕',
  重阳节: '重阳',
  腊八节: '| 腊八',
  龙抬头: '| 二月二',
  北方小年: '小年',
  儿童节: '六一 | 六一儿童节',
  妇女节: '| 三八妇女节 三八节 女神节',
  五四青年节: '| 青年节 五四',
  圣诞节: '圣诞',
  平安夜: '| 圣诞前夜',
  万圣节前夜: '| 万圣节 万圣夜',
};
const namesByAlias = new Map(
  Object.entries(otherNames).flatMap(([name, aliases]) =>
    (aliases.match(/[^ |]+/g) ?? []).map(alias => [alias, name] as const),
  ),
);
/** All names that a festival or a solar term may have. */
export const festivalNames = [...holidays.keys(), ...solarTermNames, ...namesByAlias.keys()];

export function festivalNameOf(alias: string): string {
  return namesByAlias.get(alias) ?? alias;
}

/**
 * Finds a festival; a part of a pattern. What it finds is a name for `nextFestivalDate`. 大雪 and 雨水 are mostly the
 * weather.
 */
export const typedFestival = `(?:${[
  ...holidays.keys(),
  ...Object.values(otherNames).flatMap(names => names.split('|')[0]?.match(/\S+/g) ?? []),
  ...solarTermNames.filter(name => /^[立春夏秋冬].$|清明/.test(name)),
].join('|')})`;
/** Finds a festival that tells the day: 元旦晚上8点, 中秋节吃团圆饭晚上6点, 每周五聚餐到春节. Elsewhere it is what something is about. */
export const festivalDay =
  `(?<festival>${typedFestival})(?:(?:当天|那天)?(?=\\s*${someTime})` +
  `|(?<=每.*[到至]${typedFestival})|(?<=^${typedFestival})(?=${beforeDeed}.*${someTime}))`;

/** The lunar date of a festival, such as 八月十五 of 中秋. Null for one that has its date in the solar calendar. */
export function lunarDayOfFestival(alias: string): string | null {
  const holiday = holidays.get(festivalNameOf(alias));
  return holiday?.type === 'lunar' ? holidayRuleText(holiday).replace('每年', '') : null;
}

export function festivalDates(alias: string, year: number): readonly DateTime[] {
  const name = festivalNameOf(alias);
  const holiday = holidays.get(name);
  if (holiday) return holidayDatesInYear(holiday, year);
  return solarTermsOfYear(year).flatMap(term => (term.name === name ? term.start.date : []));
}

/** The first day of this name that is not before `from`. */
export function nextFestivalDate(name: string, from: DateTime): DateTime | undefined {
  return [from.year, from.year + 1]
    .flatMap(year => festivalDates(name, year))
    .find(date => date.epochDay >= from.epochDay);
}
