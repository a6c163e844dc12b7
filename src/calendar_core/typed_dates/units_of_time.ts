import { parseAmount } from '../../base/text/parse_amount.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerMinute } from '../../base/time/duration.ts';
import { daysInMonth } from '../days/calendar_dates.ts';
import { week } from './weekday_lists.ts';

/** How long something takes, or how far away it is. */
export interface AmountOfTime {
  readonly minutes: number;
  readonly days: number;
  readonly months: number;
}

/** What each unit is made of, by the first letter of its name. */
const units: Readonly<Record<keyof AmountOfTime, Readonly<Record<string, number>>>> = {
  minutes: { 分: 1, 刻: 15, 小: 60, 钟: 60 },
  days: { 天: 1, 日: 1, 周: 7, 星: 7, 礼: 7 },
  months: { 月: 1, 年: 12 },
};
const anyUnit = `分钟?|刻钟|小时|钟头?|天|日|${week}|月|年`;
export const someCount = String.raw`(?:\d+(?:\.\d+)?|[半几]|[零〇一二两俩三四五六七八九十百千]{1,7})`;

/** Finds hours and minutes: 半小时, 一小时20分钟. */
export const someHours = `${someCount}个?半?(?:小时|钟头|分钟|刻钟)(?:${someCount}分钟?)?`;
/** Finds days, weeks, months or years: 三天, 两个星期, 半年. 3月 is a month of the year. */
export const someDays = `${someCount}(?:天|日|个?${week}|个半?月|年)`;
const one = `(?!几)${someCount}个?半?(?:${anyUnit})半?`;
/** Finds an amount of time behind 推迟 or 提前, where 两月 can mean nothing else: 一个半小时, 三天. */
export const someAmount = `(?:${one}(?:零?${one})?)`;
/** Finds the beginning of a day or a time. */
export const someMoment = `(?:${someCount}(?:[点:号月日]|年\\d|个?(?:小时|分钟))|[今明后]天?|大后天|${week}|[这下]个?[周月星礼]|[早晚]|[上中下]午|月[初中底末])`;
/** Finds a question for an amount of time: 几天, 多少个小时, 多久. */
export const askedAmount = `(?:(?:几|多少)个?(?:日子|${anyUnit}(?![号日]))|多久|多长时间)`;
/** Finds a question for a day: 几号, 周几. */
export const askedDay = `(?:几月几?[号日]?|几号|多少号|${week}[几啥]|哪一?天|[什啥]么?(?:日子|时候))`;

/** The number that such a word means: 5, 两, 一百二十. A few (几) are five. */
export function countOf(text = ''): number {
  return parseAmount(`${text.replace('几', '五').replace('俩', '两')}个`)?.number ?? 0;
}

const parts = new RegExp(`(?<count>${someCount})个?(?<more>半)?(?<unit>${anyUnit})(?<half>半)?`, 'g');

/** Reads an amount of time. Null for none, and for half a day. */
export function readAmountOfTime(text: string): AmountOfTime | null {
  const found = Array.from(text.matchAll(parts), ({ groups = {} }) => groups);
  const sumOf = (field: keyof AmountOfTime) =>
    found.reduce((sum, { count, more, unit = '', half }) => {
      const number = countOf(count) + ((more ?? half) ? 0.5 : 0);
      return sum + number * (units[field][unit.charAt(0)] ?? 0);
    }, 0);
  const [minutes, months] = [sumOf('minutes'), sumOf('months')];
  const days = sumOf('days') + (months % 1) * 30;
  if (minutes + days + months === 0 || !Number.isInteger(days)) return null;
  return { minutes, days, months: Math.floor(months) };
}

/** The moment that lies so much later, or earlier with -1. The 31st of a shorter month is its last day. */
export function movedBy(
  date: DateTime,
  { minutes = 0, days = 0, months = 0 }: Partial<AmountOfTime>,
  direction = 1,
): DateTime {
  const month = date.month + months * direction;
  const day = Math.min(date.day, daysInMonth(date.year, month)) + days * direction;
  return date.with({ month, day }).add(minutes * direction * microsPerMinute);
}

const longest = 1000 * 12;

/** The day that lies so much later, or earlier with -1. Null for 半天, and for 2020年前. */
export function daysLater(date: DateTime, words = '', direction = 1): DateTime | null {
  const amount = readAmountOfTime(words);
  return amount && amount.minutes === 0 && amount.months < longest ? movedBy(date, amount, direction) : null;
}
