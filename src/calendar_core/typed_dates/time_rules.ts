import { longUnit, number, numeral, parseNumberOrNumeral, unit } from './numerals.ts';
import { isSamePart } from './parts_of_day.ts';
import { type Found, matchAt, stickyPattern } from './pattern_rules.ts';
import { readAmountOfTime, someHours } from './units_of_time.ts';
import { before, beforeDeed, range } from './weekday_lists.ts';

/**
 * A time of day, in minutes after the midnight that begins the day. They count on through its night: 今晚1点 is 25
 * o'clock.
 */
export interface NamedTime {
  readonly start: number;
  readonly end: number | null;
  /** The part of the day that stands for a time: 下午 without an hour. */
  readonly partOfDay?: string;
  /** The part of the day beside an hour: 下午 of 下午3点. */
  readonly period?: string;
  /** Whether this is the hour for a part of the day that came before it: 下午开会，3点开始, 今晚看球晚上9点. */
  readonly completesPart?: boolean;
  /** The hour without a part of the day: 3 of 3点, which may be in the morning or in the afternoon. */
  readonly bareHour?: number | undefined;
  /** Whether the end tells its part of the day itself: 3点到下午5点. */
  readonly hasSureEnd?: boolean;
}

/** The hour that is meant when only a part of the day is named. */
const usualHours: Readonly<Record<string, number>> = {
  凌晨: 1,
  清晨: 6,
  清早: 6,
  早八: 8,
  一大早: 8,
  一早: 8,
  早上: 8,
  早晨: 8,
  早: 8,
  上午: 8,
  中午: 12,
  下午: 15,
  午后: 15,
  傍晚: 18,
  晚上: 20,
  晚间: 20,
  夜里: 20,
  晚: 20,
  夜: 20,
};

/** A digit in words, but not that of 一起, 四级 and 三年级. */
const digit = '(?:(?!一起|.年?级)[一二三四五六七八九])';
/** What makes 分 the beginning of a word, not a minute: 分享, 分组. */
const notMinutes = '[享组析工配店班类布校局院]';
/** Minutes after 点, unless one of `others` follows. */
const minutesUnless = (others: string) =>
  [
    `[过差]?[一三13]刻钟?|差${number}分(?!钟)`,
    '半(?!个?小时|个月|[程价岛糖瓶]|挂(?![号水])|山腰|决赛|导体|成品|身照|自动|永久|月[刊谈]|年(?![会夜级货检]))',
    `[零〇过]?${number}分(?!钟|${notMinutes})`,
    String.raw`(?:[0-5]\d(?!\d)|(?:[零〇]${digit}|[二三四五]十${digit}?|十${digit})(?!${digit}))(?!分(?!${notMinutes})|${others})`,
  ].join('|');
const markWith = (minutes: string) =>
  String.raw`(?::[0-5]\d(?![\d:])|(?:点|时(?![代间段差]))(?:${minutes})?)`;
const partsAlone = Object.keys(usualHours).join('|');
const periods = `晚上?凌晨|${partsAlone}|[半深午]夜|正午|(?<![A-Za-z]|[和跟与找给约]\\s*)[AaPp][Mm]`;
/** Finds a time that 点 or a colon marks as one: 下午3点半, 9:00. */
export const markedTime = String.raw`(?:(?:${periods})\s*)?(?!一点点)${number}${markWith(minutesUnless(`小时|${longUnit}`))}`;
/** How a time begins; a part of a pattern. */
export const someTime = String.raw`(?:\d{1,2}(?:[:点]|\s?[AaPp][Mm])|[上下中]午|[早晚](?=上|\d|${numeral}点)|凌晨|傍晚)`;
const clock = stickyPattern(
  String.raw`(?:(?<period>${periods})\s*)?(?:差(?<short>${number}分钟?|[一1]刻)到?)?(?<hour>${number})(?<mark>${markWith(`[整钟](?=左|前|${beforeDeed})|${minutesUnless(`${unit}|[号路]`)}`)}|\.5点|\.[0-5]\d(?![\d.]|${unit}))?` +
    String.raw`(?:(?<!点.{0,2})\s?(?<half>[AaPp][Mm])(?![A-Za-z]))?`,
);
const dottedEnd = stickyPattern(String.raw`${range}\d{1,2}\.[0-5]\d(?!\d|${unit})`);
const periodOnly = stickyPattern(`(?<period>${partsAlone})(?:${before})?`);
const rangePattern = stickyPattern(`${range}(?:次日|第二天|隔天)?`);
/** Finds what may follow an hour without 点: 晚上8, but not 晚上8人 or 下午一定. */
const hourEnd = stickyPattern(String.raw`\s|$|[,，.。、;；!！?？)）\]】](?!\d)`);
const otherNumber = stickyPattern(String.raw`[\d.:%/年月日号周天岁段]|${unit}`);
const suffix = stickyPattern(
  `(?:左右|前后|多${beforeDeed}|之间)?(?:${before}|[之以]后|后${beforeDeed}|(?:开始|起)(?=每))?`,
);
const halves: Readonly<Record<string, string>> = { am: '凌晨', pm: '下午' };

interface WordsBefore {
  /** The word for a day before the time. Right before 晚 or 早, it tells what these mean. */
  readonly dayWord?: string;
  readonly partOfDay?: string | undefined;
}

export function readTime(text: string, at: number, before: WordsBefore = {}): Found<NamedTime> | null {
  const found = readClockTimes(text, at, before);
  if (!found) return readPeriod(text, at, before.dayWord ?? '');
  return { ...found, end: matchAt(suffix, text, found.end)?.end ?? found.end };
}

function readPeriod(text: string, at: number, dayWord: string): Found<NamedTime> | null {
  const found = matchAt(periodOnly, text, at);
  const period = found?.value.period ?? '';
  if (!found || (period.length === 1 && !/\S$/.test(dayWord))) return null;
  // 明早 means nine o'clock, 今天上午 eight.
  const hour = /^[今明后]$/.test(dayWord) && /早(?!八)|上午/.test(period) ? 9 : (usualHours[period] ?? 0);
  return { value: { start: hour * 60, end: null, partOfDay: period }, end: found.end };
}

interface ClockReading {
  readonly period: string;
  readonly hour: number;
  readonly minute: number;
  /** Whether 点, a colon, am or pm says that it is a time. */
  readonly isMarked: boolean;
  readonly isNumeral: boolean;
  /** Whether the hour is that of a 24-hour clock: 03:00, 15点, 0点. */
  readonly isOf24Hours: boolean;
}

function readClockTimes(
  text: string,
  at: number,
  { dayWord = '', partOfDay = '' }: WordsBefore,
): Found<NamedTime> | null {
  const first = readClock(text, at, dayWord !== '');
  if (!first) return null;
  const { period, hour, isMarked } = first.value;
  const completesPart = partOfDay !== '' && (period === '' || isSamePart(period, partOfDay));
  const mark = matchAt(rangePattern, text, first.end);
  const second = mark && readClock(text, mark.end, text.charAt(first.end - 3) === '.');
  // pm counts for both hours of 3-5pm.
  const isHalfShared = second && hour <= second.value.hour && /m$/i.test(text.slice(first.end, second.end));
  const start = minutesOf(first.value, period || partOfDay || (isHalfShared ? second.value.period : ''));
  const bareHour = period || partOfDay || isHalfShared || first.value.isOf24Hours ? undefined : hour;
  if (second && (second.value.isMarked || ((isMarked || period) && isWholeNumber(text, second)))) {
    const end = endAfter(start, second.value, hour > 12);
    const hasSureEnd = second.value.period !== '' || second.value.isOf24Hours;
    const mayBeLater = !hasSureEnd || start + 12 * 60 < end;
    return {
      value: { start, end, period, completesPart, bareHour: mayBeLater ? bareHour : undefined, hasSureEnd },
      end: second.end,
    };
  }
  if (!isMarked && !(period && matchAt(hourEnd, text, first.end))) return null;
  return { value: { start, end: null, period, completesPart, bareHour }, end: first.end };
}

function readClock(text: string, at: number, isAfterDay = false): Found<ClockReading> | null {
  const found = matchAt(clock, text, at);
  if (!found) return null;
  const { period: before = '', short = '', hour: hourText = '', mark = '', half = '' } = found.value;
  const hour = parseNumberOrNumeral(hourText);
  const period = before || half;
  if (hour === null || hour > 24) return null;
  // With a dot, hours need a day or a part of it before them, or an end: 14.00-15.30.
  if (/^\.\d\d/.test(mark) && !period && !isAfterDay && !matchAt(dottedEnd, text, found.end)) return null;
  const value = {
    period: halves[period.toLowerCase()] ?? period,
    hour,
    minute: minuteValue(mark.slice(1)) - minuteValue(short),
    isMarked: mark !== '' || half !== '',
    isNumeral: !/\d/.test(hourText),
    isOf24Hours: hour > 12 || /^[0零〇]/.test(hourText),
  };
  return value.minute > 59 ? null : { value, end: found.end };
}

function minuteValue(text: string): number {
  if (text.startsWith('差')) return -minuteValue(text.slice(1));
  const known: Readonly<Record<string, number>> = {
    半: 30,
    '5点': 30,
    一刻: 15,
    '1刻': 15,
    三刻: 45,
    '3刻': 45,
  };
  const number = text.replace(/^过|^[零〇](?=\d)|分钟?|(?<=刻)钟/g, '');
  return known[number] ?? parseNumberOrNumeral(number) ?? 0;
}

function isWholeNumber(text: string, { value, end }: Found<ClockReading>): boolean {
  return value.isNumeral ? matchAt(hourEnd, text, end) !== null : matchAt(otherNumber, text, end) === null;
}

function minutesOf({ hour, minute }: ClockReading, period: string): number {
  return applyDayPeriod(hour, period) * 60 + minute;
}

/** The hour of a 24-hour clock. The hours after midnight belong to the night that began the evening before. */
function applyDayPeriod(hour: number, period: string): number {
  if (period === '凌晨') return hour === 12 ? 0 : hour;
  if (/^下午|^午后|^傍晚/.test(period)) return hour > 0 && hour < 12 ? hour + 12 : hour;
  if (period === '中午') return hour < 11 ? hour + 12 : hour;
  if (!/[晚夜]/.test(period) || hour > 12) return hour;
  const isAfterMidnight = hour === 12 || hour < (period.includes('夜') ? 7 : 5);
  return (hour % 12) + (isAfterMidnight ? 24 : 12);
}

/**
 * The end of a stretch of time. Without a part of the day of its own it is the first such time after the start:
 * 晚上11点到1点, 上午10点到2点.
 */
function endAfter(start: number, end: ClockReading, is24HourClock: boolean): number {
  const first = minutesOf(end, end.period);
  const step = end.period || is24HourClock ? 24 * 60 : 12 * 60;
  return first > start ? first : first + Math.ceil((start - first + 1) / step) * step;
}

export interface NamedLength {
  readonly minutes: number;
  /** Whether it tells when something begins instead of how long it takes: 半小时后. */
  readonly isLater: boolean;
}

const length = stickyPattern(`(?<![每隔])(?<amount>${someHours})(?<later>[之以]?后)?`);

export function readLength(text: string, at: number): Found<NamedLength> | null {
  const found = matchAt(length, text, at);
  const { minutes = 0 } = readAmountOfTime(found?.value.amount ?? '') ?? {};
  return found && minutes > 0
    ? { value: { minutes, isLater: found.value.later !== undefined }, end: found.end }
    : null;
}

/** Whether a title tells how long it is until then. 30分钟后关火 is due in that moment, and not ten minutes before. */
export function saysHowLongUntil(text: string): boolean {
  return Array.from(text, (_, at) => readLength(text, at)).some(found => found?.value.isLater);
}
