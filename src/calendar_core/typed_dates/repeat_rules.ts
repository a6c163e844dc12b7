/*
 * Reads a repeat such as 每周三 or 每月1、15号 at one place of a text and gives both the phrase that
 * describes it and the first day of the series. `readRepeat` first tries a lunar date behind 每年,
 * then the table of rules, whose readers build the phrase and look for the first day from `from`
 * on. For repeats on days of a month it then looks for a later last day behind the words. `weekly`
 * also serves callers that have found the weekdays themselves.
 */
import type { JsonObject } from '../../base/text/json_object.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { SpecialDateData } from '../recurrence/special_date_data.ts';
import { dayOfMonth, nextDateWithWeekday, nextWeekdayOfMonth, readLaterDay } from './day_rules.ts';
import { dayNumber, lunarDayRules, nextDayOfMonths } from './lunar_day_rules.ts';
import { number, numeral, parseNumberOrNumeral, unit, weekdayIndexOf } from './numerals.ts';
import {
  type Found,
  type Groups,
  matchAt,
  type PatternRule,
  readAt,
  rule,
  stickyPattern,
} from './pattern_rules.ts';
import { someTime } from './time_rules.ts';
import {
  and,
  areConsecutive,
  before,
  week,
  weekdayCharacter,
  weekdayList,
  weekdayOfMonth,
  weekdaysIn,
} from './weekday_lists.ts';

export interface NamedRepeat {
  /** How it repeats, as `ruleFromRepeatPhrase` reads it. */
  readonly phrase: JsonObject;
  /**
   * For a repeat that names no day, such as 每年, this is `from` itself; otherwise the named days
   * are searched from there.
   */
  readonly firstDay: DateTime;
  /** The day on which the first one ends, where each takes several days: 每年10月3日到10月7日. */
  readonly lastDay?: DateTime;
  /** The lunar date of a repeat in the lunar calendar. */
  readonly specialData?: SpecialDateData | undefined;
}

interface RepeatContext {
  /** The first day that the series may have. */
  readonly from: DateTime;
}

/**
 * Its groups `other` and `count` are what `intervalOf` reads. Because they are named, this can
 * stand only once in a pattern.
 */
const every = String.raw`每(?:逢|个)?(?<other>[隔双])?(?<count>\d{1,2}|${numeral})?个?`;
const once = '(?:一次)?';
/** Finds days of a month: 1、15号, 20号前, 十五, but not 三十块. */
const monthDays =
  `(?<days>${number}(?:[日号]?${and}${number})*)` +
  String.raw`(?:[日号](?:左右|前后|${before})?|(?<=\d|十.?)(?![\dA-Za-z一二三四五六七八九十百千万天次趟遍点:]|小时|${unit}))`;
/**
 * Digits count as a lunar day only right before 日 or 号. `readLunarMonthDays` uses the same pattern
 * again to split a list into its days.
 */
const lunarDay =
  '(?:初[一二三四五六七八九十]|[一二]?十[一二三四五六七八九]?|廿[一二三四五六七八九]?|三十|\\d{1,2}(?=[日号]))';

/**
 * Each rule pairs a pattern with a reader, which may still answer null. A bare 每月 or 每年 also fits
 * the beginning of 每月15号 or 每年3月5日, so these stand behind the rules that read the day as well.
 */
const repeatRules: readonly PatternRule<NamedRepeat, RepeatContext>[] = [
  rule(`${every}${week}的?\\s*${week}?${weekdayList}${before}?`, (groups, { from }) =>
    weekly(from, weekdaysIn(groups.days), intervalOf(groups)),
  ),
  rule(`${every}${week}(?<day>${weekdayCharacter})(?![次趟遍])`, (groups, { from }) =>
    weekly(from, [weekdayIndexOf(groups.day ?? '')], intervalOf(groups)),
  ),
  rule('每[个逢]?周末', (_, { from }) => weekly(from, [6, 7])),
  rule(`${every}周${once}`, (groups, { from }) => weekly(from, [from.weekday], intervalOf(groups))),

  // Several weekdays are a repeat when they lie apart (周一周三周五健身) or have a time (周一到周五 9:30). 周一到周五 alone is one
  // stretch of days.
  rule(`${week}${weekdayList}(?:每[天日]|(?=\\s*(?:${someTime}|每?[晚早])))`, ({ days }, { from }) =>
    severalWeekdays(from, weekdaysIn(days)),
  ),
  rule(`${week}${weekdayList}`, ({ days }, { from }) => {
    const weekdays = weekdaysIn(days);
    return areConsecutive(weekdays) ? null : severalWeekdays(from, weekdays);
  }),

  // 工作日 alone is only a word, as in 工作日午餐.
  rule(
    String.raw`(?:每个?|每逢)工作日(?:每[天日])?|工作日(?:每[天日]|(?=\s*(?:早|[上下中]午|晚|${number}[点:])))`,
    (_, { from }) => ({
      phrase: { freq: 'daily', interval: 1, dateFilter: 'legalWorkday' },
      firstDay: from.weekday > 5 ? nextDateWithWeekday(from, 1) : from,
    }),
  ),
  rule(`${every}[天日]${once}|每(?=早|晚|夜)|天天(?=${someTime})`, (groups, { from }) => ({
    phrase: { freq: 'daily', interval: intervalOf(groups) },
    firstDay: from,
  })),

  rule(
    `(?:(?:[农阴旧]历的?)?${every}月的?(?:[农阴旧]历|(?=初)|(?<=[农阴旧]历的?每.{1,4}))|每逢(?=初)|(?=初一(?:${and})?十五))(?<days>${lunarDay}[日号]?(?:(?:${and})?${lunarDay}[日号]?)*)`,
    readLunarMonthDays,
  ),
  rule(`${every}月的?${monthDays}`, (groups, { from }) =>
    monthly(from, numbersIn(groups.days), intervalOf(groups)),
  ),
  rule(
    `每个?季度的?(?:(?<date>${number})[日号]${before}?|(?<edge>初|第一天|[末底]|最后一天)|${weekdayOfMonth})`,
    readQuarterly,
  ),
  rule(`${every}(?<unit>季度|半年)${once}`, ({ unit, ...groups }, { from }) => ({
    phrase: { freq: 'monthly', interval: intervalOf(groups) * (unit === '季度' ? 3 : 6) },
    firstDay: from,
  })),
  rule(`${every}月的?(?:月?初|第一天)`, (groups, { from }) => monthly(from, [1], intervalOf(groups))),
  rule(`${every}月的?(?:月?[底末]|最后一天)`, (groups, { from }) => monthly(from, [-1], intervalOf(groups))),
  rule(`${every}(?:年的?(?<month>${number}))?月${weekdayOfMonth}`, readWeekdayOfMonth),
  rule(`${every}月(?!中|逢|的?第)${once}`, (groups, { from }) => ({
    phrase: { freq: 'monthly', interval: intervalOf(groups) },
    firstDay: from,
  })),

  rule(String.raw`${every}年的?\s*(?<month>${number})月(?<day>${number})[日号]?`, (groups, { from }) => {
    const [month, day] = [numbersIn(groups.month)[0] ?? 0, numbersIn(groups.day)[0] ?? 0];
    // `numbersIn` lets everything up to 31 through, so a month of 13 has to be turned down here.
    const firstDay = month > 12 ? null : dayOfMonth(from.with({ month, day: 1 }), 0, groups.day);
    return (
      firstDay && {
        phrase: { freq: 'yearly', interval: intervalOf(groups), byMonths: [month], byMonthDays: [day] },
        firstDay: firstDay.date,
      }
    );
  }),
  rule(`${every}年(?!的?[第最])${once}`, (groups, { from }) => ({
    phrase: { freq: 'yearly', interval: intervalOf(groups) },
    firstDay: from,
  })),
];
const everyYear = stickyPattern(String.raw`${every}年的?\s*`);

export function readRepeat(text: string, at: number, from: DateTime): Found<NamedRepeat> | null {
  const found = readFirstDay(text, at, from);
  // These keys mark a repeat on a certain day of a month, the only kind that can stretch to a last
  // day. For 每年10月3日到10月7日 the phrase keeps day 3, `lastDay` is 7 October and the end moves behind
  // it.
  if (!found || !('byMonthDays' in found.value.phrase || 'weekOfMonth' in found.value.phrase)) return found;
  const last = readLaterDay(text, found.end, from, found.value.firstDay);
  return last ? { value: { ...found.value, lastDay: last.value }, end: last.end } : found;
}

function readFirstDay(text: string, at: number, from: DateTime): Found<NamedRepeat> | null {
  const year = matchAt(everyYear, text, at);
  const lunar = year && readAt(lunarDayRules, text, year.end, { today: from, from });
  // Starts again at `at`, not behind 每年, since the rules read that word themselves.
  if (!lunar) return readAt(repeatRules, text, at, { from });
  const { date, specialData } = lunar.value;
  // The phrase holds only the day of the lunar month; the lunar date goes along in `specialData`.
  const byMonthDays = [specialData?.lunarDay];
  const phrase = { freq: 'yearly', interval: intervalOf(year.value), byMonthDays };
  return { value: { phrase, firstDay: date, specialData }, end: lunar.end };
}

function severalWeekdays(from: DateTime, weekdays: readonly number[]): NamedRepeat | null {
  // A single weekday, such as 周三, is a day and not a repeat.
  return weekdays.length > 1 ? weekly(from, weekdays) : null;
}

export function weekly(from: DateTime, weekdays: readonly number[], interval = 1): NamedRepeat | null {
  const byWeekdays = weekdays.toSorted((a, b) => a - b);
  // The first day need not be that of the first weekday in the list: from a Thursday, [1, 5]
  // begins on Friday, one day later, and not on Monday, four days later. An empty list has no
  // first day and gives null.
  const [firstDay] = byWeekdays
    .map(weekday => nextDateWithWeekday(from, weekday))
    .sort((a, b) => a.epochDay - b.epochDay);
  return firstDay ? { phrase: { freq: 'weekly', interval, byWeekdays }, firstDay } : null;
}

/**
 * A repeat on these days of the month; -1 is the last one. When all are over this month, it begins in the next month
 * that it reaches.
 */
function monthly(from: DateTime, days: readonly number[], interval: number): NamedRepeat | null {
  // Relies on ascending days, as `numbersIn` gives them, to find the nearest one. With [1, 15],
  // the 10th leads to the 15th; on the 20th nothing is left, so the series begins on the 1st,
  // `interval` months later. A negative day is still to come on any date.
  const toCome = days.find(day => day < 0 || day >= from.day);
  const [number = 1] = [toCome ?? days[0]];
  // The last day is asked for as 31, which in a shorter month means its end: 每月31号 typed in April
  // begins on the 30th.
  const first = dayOfMonth(from, toCome === undefined ? interval : 0, String(number < 0 ? 31 : number));
  return first && { phrase: { freq: 'monthly', interval, byMonthDays: days }, firstDay: first.date };
}

function readWeekdayOfMonth(groups: Groups, { from }: RepeatContext): NamedRepeat {
  const interval = intervalOf(groups);
  // Without `nth` the last such weekday of the month is meant, written as -1.
  const weekOfMonth = groups.nth === undefined ? -1 : (parseNumberOrNumeral(groups.nth) ?? 1);
  const days = { interval, byWeekdays: [weekdayIndexOf(groups.day ?? '')], weekOfMonth };
  const [month] = numbersIn(groups.month);
  return month
    ? {
        phrase: { freq: 'yearly', byMonths: [month], ...days },
        firstDay: nextWeekdayOfMonth(from, month, groups, 12),
      }
    : {
        phrase: { freq: 'monthly', ...days },
        firstDay: nextWeekdayOfMonth(from, from.month, groups, interval),
      };
}

/** A repeat in each quarter: in its first month (每季度15号前), or in its last one for what is at its end (每季度最后一天). */
function readQuarterly({ date, edge = '', ...weekday }: Groups, { from }: RepeatContext): NamedRepeat | null {
  const isAtEnd = /[末底后]/.test(edge) || (weekday.day !== undefined && weekday.nth === undefined);
  // Goes back to the first month of the quarter, then on to its last one where needed: May gives 5
  // - 1 = 4, April, or 6, June, for 每季度最后一天.
  const month = from.month - ((from.month - 1) % 3) + (isAtEnd ? 2 : 0);
  const days = isAtEnd ? [-1] : numbersIn(date ?? '1');
  // Tries this quarter, then the next: on 20 May, 每季度15号 has missed 15 April and begins on 15
  // July. From October on, the month passes 12, and `DateTime.wall` is relied on to carry it into
  // the next year.
  const found = [0, 3]
    .map(later => DateTime.wall(from.year, month + later))
    .map(start => (weekday.day ? readWeekdayOfMonth(weekday, { from: start }) : monthly(start, days, 3)))
    .find(repeat => repeat && !repeat.firstDay.isBefore(from));
  // The weekday reader sees no count and says 1, so the three months are set here for both kinds.
  return found ? { ...found, phrase: { ...found.phrase, interval: 3 } } : null;
}

function readLunarMonthDays(groups: Groups, { from }: RepeatContext): NamedRepeat | null {
  // The rule caught the whole list as one group; 初一十五 is split here into 初一 and 十五.
  const days = (groups.days?.match(new RegExp(lunarDay, 'g')) ?? []).map(dayNumber);
  const first = nextDayOfMonths(days, from);
  const phrase = { freq: 'monthly', interval: intervalOf(groups), byMonthDays: days };
  return first && { phrase, firstDay: first.date, specialData: first.specialData };
}

/** Every how many days, weeks or months. 每隔一天 is every second day, but 每隔两天 is mostly said for every two days. */
function intervalOf({ other, count = '' }: Groups): number {
  const number = parseNumberOrNumeral(count) ?? 1;
  // 隔周 has no count, so it is taken as 1 and becomes 2, like 每隔一天. A count of 0 is raised to 1.
  return other && number === 1 ? 2 : Math.max(number, 1);
}

function numbersIn(text = ''): readonly number[] {
  const numbers = [...text.matchAll(new RegExp(number, 'g'))].map(
    ([each]) => parseNumberOrNumeral(each) ?? 0,
  );
  // Drops repeated numbers and whatever is no day of a month, including the 0 that stands for an
  // unreadable number. The order matters to `monthly`.
  return [...new Set(numbers)].filter(each => each >= 1 && each <= 31).sort((a, b) => a - b);
}
