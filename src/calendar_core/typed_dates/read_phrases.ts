import type { DateTime } from '../../base/time/date_time.ts';
import { nextDateWithWeekday, readDays } from './day_rules.ts';
import { hoursLater } from './meant_hours.ts';
import type { NamedDay } from './named_day.ts';
import { number, parseNumberOrNumeral, weekdayIndexOf } from './numerals.ts';
import { type Found, matchAt, stickyPattern } from './pattern_rules.ts';
import { type NamedRepeat, readRepeat, weekly } from './repeat_rules.ts';
import { type NamedLength, type NamedTime, readLength, readTime } from './time_rules.ts';
import { range, week, weekdayCharacter } from './weekday_lists.ts';

/** Some words of a title and the one thing that they say. */
export interface Phrase {
  readonly start: number;
  readonly end: number;
  readonly days?: NamedDay;
  readonly time?: NamedTime;
  /** The end where it is on a later day: 周日下午5点 of 周五晚上8点到周日下午5点. */
  readonly until?: DateTime | undefined;
  readonly length?: NamedLength;
  readonly repeat?: NamedRepeat;
  /** The repeat for a series that begins on this day or later, where the words alone do not say it. */
  readonly repeatFrom?: (day: DateTime) => NamedRepeat | null;
  readonly isAllDay?: true;
  /** The id of the zone by whose clock a time is meant. */
  readonly zone?: string;
}

/** Finds what leads to the new time of something that is moved: 改到 of 周三下午的会改到周四上午. */
export const movedTo = /(?:[改调挪移延换]|推迟|延期|提前)[到至成为]$|(?<![修批整])改$/;

/** Finds what is passed over at once: covered words, and numbers, which are read whole or not at all: 三十点 is not 十点. */
const unread = stickyPattern(String.raw`█+|\d+|[零〇一二两三四五六七八九十]+`);
const rangeMark = stickyPattern(range);
const blanks = stickyPattern(String.raw`\s*`);
const wholeDay = stickyPattern('全天|一?整天');

export function readPhrases(text: string, today: DateTime): Phrase[] {
  const phrases: Phrase[] = [];
  for (let at = 0; at < text.length; ) {
    const phrase = text.charAt(at) === '█' ? null : readPhrase(text, at, today, phrases);
    if (phrase && !phrase.days?.isMentioned) phrases.push(phrase);
    at = (phrase ?? matchAt(unread, text, at))?.end ?? at + 1;
  }
  return phrases;
}

const termDay = new RegExp(`第(?<count>${number})(?:教学)?${week}的?${week}?(?<day>${weekdayCharacter})`);

/** Reads a day by the weeks of a term: 第8周周三. */
export function readTermDay(text: string, firstWeek: DateTime): Phrase | null {
  const found = termDay.exec(text);
  const { count = '', day = '' } = found?.groups ?? {};
  const monday = firstWeek.addDays(((parseNumberOrNumeral(count) ?? 0) - 1) * 7);
  const date = nextDateWithWeekday(monday, weekdayIndexOf(day));
  return found && { start: found.index, end: found.index + found[0].length, days: { date } };
}

const termWeeks = new RegExp(
  `(?<![每隔])(?<parity>[双隔]|单(?=周的?周)|(?<![一-龥])单)${week}的?${week}?(?<day>${weekdayCharacter})(?![次趟回起])`,
);

/**
 * Reads a repeat in every second week. 双周周三 goes by the weeks of the term, where there is one; 隔周周三 begins with the
 * next Wednesday.
 */
export function readTermWeeks(text: string, firstWeek: DateTime | null, today: DateTime): Phrase | null {
  const found = termWeeks.exec(text);
  if (!found) return null;
  const weekday = weekdayIndexOf(found.groups?.day ?? '');
  const repeatFrom = (day: DateTime) => {
    const next = nextDateWithWeekday(firstWeek?.isAfter(day) ? firstWeek : day, weekday);
    const isEven = firstWeek !== null && Math.floor(next.daysSince(firstWeek) / 7) % 2 === 1;
    const parity = found.groups?.parity;
    const isOther = firstWeek !== null && parity !== '隔' && isEven !== (parity === '双');
    return weekly(isOther ? next.addDays(7) : next, [weekday], 2);
  };
  const repeat = repeatFrom(today);
  return repeat && { start: found.index, end: found.index + found[0].length, repeat, repeatFrom };
}

function readPhrase(text: string, start: number, today: DateTime, earlier: readonly Phrase[]): Phrase | null {
  const at = text.charAt(start) === '从' ? start + 1 : start;
  const repeat = readRepeat(text, at, today);
  if (repeat) return { start: at, end: repeat.end, repeat: repeat.value };
  const days = readDays(text, at, today);
  if (days) return { start, end: days.end, days: days.value };
  const length = readLength(text, at);
  if (length) return { start, end: length.end, length: length.value };

  const previous = earlier.at(-1);
  const isBeside = previous && !previous.time && /^\s*$/.test(text.slice(previous.end, at));
  const dayWord = isBeside ? text.slice(previous.start, at) : '';
  const { partOfDay: part, period } = previous?.time ?? {};
  // 4点 of 下午3点的会改到4点 is in the afternoon, too.
  const partOfDay = part ?? (period && movedTo.test(text.slice(0, at)) ? period : undefined);
  const time = readTime(text, at, { dayWord, partOfDay });
  if (time) {
    const series = earlier.find(phrase => phrase.repeat)?.repeat;
    const from = earlier.findLast(phrase => phrase.days)?.days?.date ?? series?.firstDay ?? today;
    const until = time.value.end === null ? readUntil(text, time.end, today, from, !series) : null;
    return { start, end: until?.end ?? time.end, time: time.value, until: until?.value };
  }
  const allDay = matchAt(wholeDay, text, at);
  return allDay && { start, end: allDay.end, isAllDay: true };
}

/**
 * Reads the end after 到 when it is on a later day, with a time or without. Behind 每天8点 a day without a time is none: it
 * ends the repeat.
 */
function readUntil(
  text: string,
  at: number,
  today: DateTime,
  from: DateTime,
  mayBeWhole: boolean,
): Found<DateTime> | null {
  const mark = matchAt(rangeMark, text, at);
  const days = mark && readDays(text, mark.end, today, from);
  if (!days?.value.date.isAfter(from)) return null;
  const time = readTime(text, matchAt(blanks, text, days.end)?.end ?? days.end, { dayWord: '日' });
  if (!time && !mayBeWhole) return null;
  const hours = time ? (hoursLater(time.value, '', null)[0] ?? 0) : 0;
  const minute = time ? time.value.start + hours * 60 : 24 * 60 - 1;
  return { value: days.value.date.with({ minute }), end: time?.end ?? days.end };
}
