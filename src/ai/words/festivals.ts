import type { DateTime } from '../../base/time/date_time.ts';
import { StatutoryDayTable } from '../../calendar_core/days/statutory_day_table.ts';
import {
  festivalNameOf,
  festivalNames,
  lunarDayOfFestival,
  nextFestivalDate,
} from '../../calendar_core/typed_dates/festival_days.ts';

export const statutoryDays = new StatutoryDayTable();

/** Excludes numbers that look like the name of a festival, such as 十一: 十一点, 周五一起, 二十一. */
const otherNumbers = '(?<![周期拜十百\\d一二三四五六七八九双第])';
const otherUnits = '(?![点月日号个天周年岁人元块只章节课楼次分秒起种样])';
const pattern = festivalNames
  .toSorted((a, b) => b.length - a.length)
  .map(name => {
    if (name === '二月二') return `${otherNumbers}${name}(?![十日号])`;
    return /^[一二三四五六十]+$/.test(name) ? otherNumbers + name + otherUnits : name;
  })
  .join('|');

/** Matches the name of a festival, as a part of a pattern. */
export const someFestival = `(?<festival>${pattern})`;
const everyFestival = new RegExp(pattern, 'g');

export function festivalsIn(text: string): readonly string[] {
  return [...new Set(text.match(everyFestival)?.map(festivalNameOf))];
}

/**
 * Writes the lunar date in place of a festival, whose solar date is another one each year: 妈妈生日中秋节 becomes 妈妈生日农历八月十五.
 */
export function withLunarDays(text: string): string {
  return text.replace(everyFestival, name => {
    const day = lunarDayOfFestival(name);
    return day ? `农历${day}` : name;
  });
}

/** The days in a row, with weekends, on which people are off without asking for leave. */
export function daysOffAround(date: DateTime): { readonly first: DateTime; readonly last: DateTime } {
  let [first, last] = [date, date];
  while (!statutoryDays.isLegalWorkday(first.addDays(-1))) first = first.addDays(-1);
  while (!statutoryDays.isLegalWorkday(last.addDays(1))) last = last.addDays(1);
  return { first, last };
}

const greatHolidays = ['元旦', '春节', '清明节', '劳动节', '端午节', '中秋节', '国庆节'];

/** The next holiday for which everybody gets days off. */
export function nextGreatHoliday(
  today: DateTime,
): { readonly name: string; readonly date: DateTime } | undefined {
  return greatHolidays
    .flatMap(name => {
      const date = nextFestivalDate(name, today);
      return date ? [{ name, date }] : [];
    })
    .sort((a, b) => a.date.epochDay - b.date.epochDay)[0];
}
