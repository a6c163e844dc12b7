import { DateTime } from '../../base/time/date_time.ts';
import { daysInMonth, isValidCalendarDate, nthWeekdayOfMonth } from '../days/calendar_dates.ts';
import { firstDayOfWeek } from '../days/weeks.ts';
import { festivalDay, nextFestivalDate } from './festival_days.ts';
import { lunarDayRules } from './lunar_day_rules.ts';
import type { DayContext, NamedDay } from './named_day.ts';
import { number, numeral, parseNumberOrNumeral, unit, weekdayIndexOf, yearOf } from './numerals.ts';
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
import { daysLater, someDays } from './units_of_time.ts';
import {
  and,
  areConsecutive,
  before,
  beforeDeed,
  later,
  next,
  range,
  week,
  weekdayCharacter,
  weekdayList,
  weekdayOfMonth,
  weekdaysIn,
} from './weekday_lists.ts';

const weekday = `${week}(?<day>${weekdayCharacter})`;
const someDay = `(?<day>${number})`;
const dotted = String.raw`(?<![\d.A-Za-z])(?<month>\d{1,2})[./](?<day>\d{1,2})(?![\d./])`;
/**
 * Holds behind a day without 日 or 号 when another day follows that has it: behind 6月7 of 6月7、8号, and with `month` also
 * behind that of 6月7到6月9号.
 */
const otherDay = (month = '') => `(?=(?:(?:${and}|${range})${month}${number})+[日号])`;

/** Holds behind a week or month whose first day begins a repeat: 下周开始每天跑步, 4月起每周二上课. */
const untilRepeat = String.raw`份?(?=(?:开始|起)[\s,]*(?:每|工作日))`;

/** Holds behind a week or month in which something repeats: 下周每天跑步, 6月每周二上课. */
const beforeRepeat = String.raw`份?里?的?(?=\s*每[个逢]?(?:${week}|[天日早晚]|工作日))`;

const solarDayRules: readonly PatternRule<NamedDay, DayContext>[] = [
  // 下个月今天 is not today.
  rule('(?<![月年]的?)今(?:[天日]|儿个?)', (_, { today }) => ({ date: today })),
  rule('明(?:[天日]|儿个?)', (_, { today }) => ({ date: today.addDays(1) })),
  rule('(?<far>大*)后(?:[天日]|儿个?)', ({ far = '' }, { today }) => ({
    date: today.addDays(2 + far.length),
  })),
  // 明早, 今晚, 明下午: what follows the first character is read as a time.
  rule('(?<day>[今明]|(?<![一-龥])后)(?=早|[上下中]午|晚|夜)', ({ day = '' }, { today }) => ({
    date: today.addDays('今明后'.indexOf(day)),
  })),

  // 下周一到周三, 这周六日
  rule(`${next}${week}${weekdayList}`, ({ next, days }, { today }) => {
    const weekdays = weekdaysIn(days);
    const { date } = dayOfWeek(today, stepsOf(next), weekdays[0] ?? 0);
    return areConsecutive(weekdays) ? { date, last: date.addDays(weekdays.length - 1) } : null;
  }),
  rule(`${next}${weekday}`, ({ next, day = '' }, { today }) =>
    dayOfWeek(today, stepsOf(next), weekdayIndexOf(day)),
  ),
  // 周六、周日, 周一到周五
  rule(week + weekdayList, ({ days }, { from }) => {
    const weekdays = weekdaysIn(days);
    const [first = 0] = weekdays;
    const date = nextDateWithWeekday(from, first);
    return areConsecutive(weekdays) ? { date, last: date.addDays(weekdays.length - 1) } : null;
  }),
  rule(weekday, ({ day = '' }, { from }) => ({ date: nextDateWithWeekday(from, weekdayIndexOf(day)) })),
  rule(`(?:${next})?周末(?<both>两天)?`, ({ next, both }, { today }) => {
    const { date: saturday } = dayOfWeek(today, stepsOf(next), 6);
    if (saturday.isBefore(today)) return { date: today };
    return { date: saturday, ...(both && { last: saturday.addDays(1) }) };
  }),
  rule(festivalDay, ({ festival = '' }, { from }) => {
    const date = nextFestivalDate(festival, from);
    return date ? { date } : null;
  }),

  rule(
    String.raw`(?:(?<year>\d{4}|\d{2}|[今明后])年)?(?<month>\d{1,2}|十[一二]?|[一二三四五六七八九])月` +
      String.raw`(?:${someDay}(?:日(?![本语])|号(?!码)|${otherDay(String.raw`(?:\d{1,2}月)?`)}|(?<=\d)(?![\d.:/%天年月-]|${unit}))|(?<edge>[底末]|初(?![中级步])))`,
    readDate,
  ),
  rule(String.raw`(?<year>\d{4})(?<mark>[-/.])(?<month>\d{1,2})\k<mark>(?<day>\d{1,2})(?!\d)`, readDate),
  // 3.15 is a date only where a title begins, and beside a time, a weekday, 前 or 截止. Elsewhere such numbers are
  // fractions, versions and prices.
  rule(
    dotted +
      String.raw`(?=\s*(?:${someTime}|[（(]?${week}(?<weekday>${weekdayCharacter}))` +
      String.raw`|(?<=^[\s【[（(]*[\d./]+)(?:\s*(?![小个天年月周钟点])[█一-龥]|${range}\d+(?![.\d]))` +
      String.raw`|${before}|\s*(?:截止|到期)|(?<=(?:截止|到期)[█日到至:\s]{0,4}[\d./]+))`,
    ({ weekday, ...groups }, context) => {
      const found = readDate(groups, context);
      return weekday && found?.date.weekday !== weekdayIndexOf(weekday) ? null : found;
    },
  ),
  // 3.15-3.18 are days. Beside a day such numbers are hours: 明天9.15-10.20.
  rule(
    String.raw`(?<!(?:[天日号]|${week}.)\s*)${dotted}(?=${range}${dotted.replace(/month|day/g, 'last_$&')})`,
    readDottedStretch,
  ),
  rule(
    String.raw`(?<month>\d{1,2})-(?<day>\d{1,2})` +
      String.raw`(?=\s*[（(]?${week}${weekdayCharacter}|\s+${someTime}|(?<=-(?:1[3-9]|[23]\d))(?:[上下中]午|[早晚]上)|(?<=^\d\d-\d\d)\s)`,
    readDate,
  ),

  rule(`(?:(?<month>${number})|${next})月${weekdayOfMonth}`, ({ month, next, ...weekday }, { today }) => {
    const number = month ? (parseNumberOrNumeral(month) ?? 0) : today.month + stepsOf(next);
    return { date: nextWeekdayOfMonth(today, number, weekday, month ? 12 : 0) };
  }),
  rule(`${next}${week}${beforeRepeat}`, ({ next }, { today }) => {
    const { date } = dayOfWeek(today, stepsOf(next), 7);
    return restOf(date.addDays(-6), date, today);
  }),
  rule(`(?:${next}|(?<month>${number}))月${beforeRepeat}`, ({ next, month }, context) => {
    const { today } = context;
    const end = month ? readDate({ month, edge: '末' }, context) : dayOfMonth(today, stepsOf(next), '31');
    return end && restOf(end.date.with({ day: 1 }), end.date, today);
  }),
  // 下周开始每天跑步, 4月起每周二上课
  rule(`(?<next>${later})个?(?<unit>${week}|月)${untilRepeat}`, ({ next, unit }, { today }) =>
    unit === '月' ? dayOfMonth(today, stepsOf(next), '1') : dayOfWeek(today, stepsOf(next), 1),
  ),
  rule(`(?<month>${number})月${untilRepeat}`, (groups, context) =>
    readDate({ ...groups, edge: '初' }, context),
  ),
  rule(`${next}月${someDay}[日号]`, ({ next, day }, { today }) => dayOfMonth(today, stepsOf(next), day)),
  // 5号线 and 3号楼 are no days. Longer words such as 机构 of 5号机构改革 are covered.
  rule(
    `(?:月[底末初])?${someDay}(?:号(?!门(?!票)|[码线楼店房厅馆桌位床院库柜口球车机])|${otherDay()})`,
    readDayNumber,
  ),
  rule(`(?:${next})?月[底末]`, ({ next }, { today }) => dayOfMonth(today, stepsOf(next), '31')),
  rule(`(?<next>${later})个?月初`, ({ next }, { today }) => dayOfMonth(today, stepsOf(next), '1')),
  rule('(?<![\\d一二三四五六七八九十])月初(?![中级步])', (_, context) =>
    readDayNumber({ day: '1' }, context),
  ),
  rule(String.raw`(?<year>\d{4}|[今明后])?年[底末]`, ({ year }, { today }) => ({
    date: DateTime.wall(yearOf(year, today.year), 12, 31),
  })),

  rule(String.raw`(?<![\d.])(?<amount>${someDays})[之以]?后`, ({ amount }, { today }) =>
    dayLater(today, amount),
  ),
  // 3日 is a day beside a time or where a part of the title begins. Elsewhere it is how long something lasts.
  rule(
    String.raw`(?<day>${number})日(?=\s*${someTime}|(?<=(?:^|[\s,。:;(（【、])\d+日)(?![游内间元常]))`,
    readDayNumber,
  ),
];

// Lunar dates come first: 八月初八 is not the beginning of August.
const dottedDay = rule(dotted, readDate);
const dayRules = [...lunarDayRules, ...solarDayRules];
const besideRules = [...dayRules, dottedDay];
const lastDayRules = [...dayRules, rule(`${someDay}日`, readDayNumber), dottedDay];
const weekdayAtEnd = new RegExp(`${week}.$`);
const betweenDays = stickyPattern(
  String.raw`\s*[（(,，]?\s*(?=(?<isDate>(?<isDotted>\d+[./])|\d|${numeral}月)|${week})`,
);
const bracket = stickyPattern('[)）]?');
const rangePattern = stickyPattern(range);
const andPattern = stickyPattern(`(?:${and})?`);
const daysBefore = stickyPattern(`的?前(?<amount>${someDays})`);
/** Words behind a day that belong to it: 周五前, 明天起每天. */
const suffix = stickyPattern(
  String.raw`左右|前后|${before}|[之以]后|当天|那天|(?<begins>(?:开始|起)(?=[\s,]*(?:每|工作日)))|起(?=${beforeDeed})(?![来名])`,
);

/** Reads a day, or days in a row: 6月3日-5日, 明天和后天. */
export function readDays(text: string, at: number, today: DateTime, from = today): Found<NamedDay> | null {
  const nearest = readDay(dayRules, text, at, { today, from });
  const first = nearest && (readRunning(text, at, nearest, today) ?? nearest);
  if (!first) return null;
  const { date } = first.value;
  let { last, end } = { last: first.value.last ?? date, end: first.end };
  for (let next = readLaterDay(text, end, today, last); next; next = readLaterDay(text, end, today, last)) {
    last = next.value;
    end = next.end;
  }
  const isOver = date.year > today.year && date.daysSince(today) > 180 && /^\d+月/.test(text.slice(at, end));
  const isMentioned = isOver && text[end] === '的';
  if (last !== date) return { value: { ...first.value, last, isMentioned }, end };
  const ahead = matchAt(daysBefore, text, end);
  const earlier = ahead && dayLater(date, ahead.value.amount, -1);
  if (earlier) return { value: earlier, end: ahead.end };
  const beside = matchAt(suffix, text, end);
  // 5月11日起每天 began on the last 11 May and goes on since then.
  if (isOver && beside?.value.begins)
    return { value: { date: date.with({ year: date.year - 1 }) }, end: beside.end };
  return { value: { ...first.value, isMentioned }, end: beside?.end ?? end };
}

/** Reads days in a row that have begun: on 10 March, the first day of 3月8日-3月20日 is over, not a year away. */
function readRunning(
  text: string,
  at: number,
  { value: { date }, end }: Found<NamedDay>,
  today: DateTime,
): Found<NamedDay> | null {
  if (!matchAt(rangePattern, text, end)) return null;
  // Days in a row have not begun when they would then be more than those to come: 周五到下周一, 29号到下个月2号.
  const longest = readLaterDay(text, end, today, date)?.value.daysSince(date) ?? 300;
  // The last such start: a weekday within a week, a number of a day within a month, a date within a year.
  const starts = [6, 27, 300].map(days => readDay(dayRules, text, at, { today, from: today.addDays(-days) }));
  return (
    starts.find(start => {
      const from = start?.value.date;
      if (!from?.isBefore(today)) return false;
      const last = readLaterDay(text, end, today, from)?.value;
      return last && !last.isBefore(today) && last.daysSince(from) <= longest;
    }) ?? null
  );
}

/** Reads a further day of several: after 到 any later one, otherwise only the next one. */
export function readLaterDay(
  text: string,
  at: number,
  today: DateTime,
  previous: DateTime,
): Found<DateTime> | null {
  const upTo = matchAt(rangePattern, text, at);
  const joint = upTo ?? matchAt(andPattern, text, at);
  const next = joint && readDay(lastDayRules, text, joint.end, { today, from: previous });
  const days = next ? next.value.date.daysSince(previous) : 0;
  return next && (upTo ? days > 0 : days === 1) ? { value: next.value.date, end: next.end } : null;
}

/** Reads one day with what else names it: 3月20日（周六）, 明天3.11. Beside a weekday the date counts: 周六 3月20日. */
function readDay(
  rules: readonly PatternRule<NamedDay, DayContext>[],
  text: string,
  at: number,
  context: DayContext,
): Found<NamedDay> | null {
  const found = readAt(rules, text, at, context);
  const between = found && matchAt(betweenDays, text, found.end);
  const other = between && readAt(besideRules, text, between.end, { ...context, from: found.value.date });
  if (!other) return found;
  const [{ date }, end] = [found.value, matchAt(bracket, text, other.end)?.end ?? other.end];
  if (other.value.date.isSameDay(date)) return { ...found, end };
  const { isDate, isDotted } = between.value;
  if (!isDate || !weekdayAtEnd.test(text.slice(at, found.end))) return found;
  const isItsWeekday = other.value.date.weekday === date.weekday;
  // 8.30 of 周六8.30 is a time.
  if (isDotted) return isItsWeekday && other.value.date.daysSince(date) < 60 ? { ...other, end } : found;
  // A wrong weekday stays in the title.
  return isItsWeekday ? { ...other, end } : null;
}

/** The next day with this weekday, which may be the day itself. */
export function nextDateWithWeekday(from: DateTime, weekday: number): DateTime {
  return from.addDays((weekday - from.weekday + 7) % 7);
}

/** The day with this number, some months later. In a month that is too short it is the last one. */
export function dayOfMonth(from: DateTime, monthsLater: number, day = ''): NamedDay | null {
  const number = parseNumberOrNumeral(day) ?? 0;
  if (number < 1 || number > 31) return null;
  const month = from.month + monthsLater;
  return { date: DateTime.wall(from.year, month, Math.min(number, daysInMonth(from.year, month))) };
}

/** The 第二个周六 of a month; once it is over, that of a later one. */
export function nextWeekdayOfMonth(
  from: DateTime,
  month: number,
  { nth, day = '' }: Groups,
  monthsBetween: number,
): DateTime {
  const week = nth === undefined ? -1 : (parseNumberOrNumeral(nth) ?? 1);
  const dayIn = (number: number) => nthWeekdayOfMonth(from.year, number, week, weekdayIndexOf(day));
  const first = dayIn(month);
  return first.isBefore(from) ? dayIn(month + monthsBetween) : first;
}

/** The next day with this number. */
function readDayNumber({ day }: Groups, { from }: DayContext): NamedDay | null {
  const isOver = (parseNumberOrNumeral(day ?? '') ?? 0) < from.day;
  return dayOfMonth(from, isOver ? 1 : 0, day);
}

function dayOfWeek(today: DateTime, weeksLater: number, weekday: number): NamedDay {
  return { date: firstDayOfWeek(today, 1).addDays(weeksLater * 7 + weekday - 1) };
}

/** How many weeks or months away something is: 下下周 two, 本周 none. */
function stepsOf(next = ''): number {
  return next.startsWith('下') ? next.length : 0;
}

function readDate(
  { year, month = '', day = '', edge }: Groups,
  { today, from }: DayContext,
): NamedDay | null {
  const monthNumber = parseNumberOrNumeral(month) ?? 0;
  const isLastDay = edge === '底' || edge === '末';
  const dayNumber = edge === '初' ? 1 : (parseNumberOrNumeral(day) ?? 0);
  const given = year === undefined ? null : yearOf(year, today.year);
  // Any nine years hold a 29 February.
  const years = given === null ? Array.from({ length: 9 }, (_, index) => from.year + index) : [given];
  for (const each of years) {
    const dayIn = isLastDay ? daysInMonth(each, monthNumber) : dayNumber;
    if (!isValidCalendarDate(each, monthNumber, dayIn)) continue;
    const date = DateTime.wall(each, monthNumber, dayIn);
    if (given !== null || !date.isBefore(from)) return { date };
  }
  return null;
}

function restOf(first: DateTime, last: DateTime, today: DateTime): NamedDay {
  return { date: first.isBefore(today) ? today : first, last };
}

/**
 * Reads the first of two dotted days: 出差3.15-3.18. Where the second one is no day, and in 9.30-11.30, they are hours.
 */
function readDottedStretch(groups: Groups, context: DayContext): NamedDay | null {
  const { month, day = '', last_month: lastMonth, last_day: lastDay = '' } = groups;
  const areHours = month !== lastMonth && [day, lastDay].every(minutes => /^(?:15|30)$/.test(minutes));
  const last = readDate({ month: lastMonth, day: lastDay }, context);
  return areHours || !last ? null : readDate({ month, day }, context);
}

function dayLater(today: DateTime, amount?: string, direction = 1): NamedDay | null {
  const date = daysLater(today, amount, direction);
  return date && { date };
}
