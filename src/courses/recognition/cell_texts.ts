import { parseNumberOrNumeral, weekdayIndexOf } from '../../calendar_core/typed_dates/numerals.ts';

// These functions read the cells of a printed timetable, in which machines find blanks anywhere.

const weeks =
  /第?\s*(\d{1,2}(?:\s*[-~—–至]\s*\d{1,2})?(?:\s*[,，、]\s*\d{1,2}(?:\s*[-~—–至]\s*\d{1,2})?)*)\s*周/g;
/** Finds other words for weeks, and the empty brackets in which weeks have stood. */
const otherWeekWords = /[（(]?(?:单双?周|双周|每周)[）)]?|[（(](?:单双?|双)[）)]|[（(【[{]\s*[）)】\]}]/g;
const otherWeekForms = /([-~—–至,，、]\s*\d{1,2})\s*(?:([单双])周|[（(]([单双]?)周[）)])/g;
const englishWeekday =
  /\b(mon(?:day)?|tue(?:sday)?|wed(?:nesday)?|thu(?:rsday)?|fri(?:day)?|sat(?:urday)?|sun(?:day)?)\b/i;
const englishWeekdays = ['mon', 'tue', 'wed', 'thu', 'fri', 'sat', 'sun'];
const dayOfMonth = /\d{1,2}[/.\-月]\d{1,2}日?/g;
const timeRange = /(\d{1,2})\s*[:：]\s*(\d{2})\s*[-~—至]\s*(\d{1,2})\s*[:：]\s*(\d{2})/;
const someNumber = '(?:\\d{1,2}|[一二三四五六七八九十]{1,2})';
const severalPeriods = new RegExp(`第?\\s*(${someNumber})\\s*[-~—–至、,，]\\s*(${someNumber})\\s*节`);
/** Finds the numbers of periods, with their brackets. A numeral alone may be a part of a word, such as 二十四节气. */
const periodLabels = new RegExp(
  `[（(【[]?\\s*(?:第\\s*${someNumber}|\\d{1,2})(?:\\s*[-~—–至、,，]\\s*${someNumber})*\\s*节(?!气)(?:课(?!程))?\\s*[）)\\]】]?`,
  'g',
);

/** The weekday that a text names, from 1 Monday to 7 Sunday. Null when it names none. */
export function weekdayOf(text: string): number | null {
  const [, named] = /(?:星期|礼拜|周)\s*([一二三四五六日天])/.exec(text) ?? [];
  if (named) return weekdayIndexOf(named);
  const [, digit] = /(?:星期|礼拜|周)\s*([1-7])/.exec(text) ?? [];
  if (digit) return Number(digit);
  const bare = text.replace(/\s+|星期|礼拜|周/g, '').replace(dayOfMonth, '');
  const [, english] = englishWeekday.exec(text) ?? englishWeekday.exec(bare) ?? [];
  if (english) return englishWeekdays.indexOf(english.slice(0, 3).toLowerCase()) + 1;
  return /^[一二三四五六日天]$/.test(bare) ? weekdayIndexOf(bare) : null;
}

/** The name of a period, from its row or column: 第3节, or 第1-2节 where it holds two. Null when it has no number. */
export function periodNameOf(label: string): string | null {
  const [, first = '', last = ''] = severalPeriods.exec(label) ?? [];
  if (last) return `第${parseNumberOrNumeral(first)}-${parseNumberOrNumeral(last)}节`;
  const [, number] =
    /第?\s*(\d{1,2}|[一二三四五六七八九十])\s*节/.exec(label) ??
    /(?:^|\s)(\d{1,2})(?=\s|$)/.exec(label) ??
    [];
  return number === undefined ? null : `第${parseNumberOrNumeral(number)}节`;
}

/** The times that a text names. Empty when it names none. */
export function timeRangeOf(text: string): { readonly start: string; readonly end: string } {
  const [, startHour, startMinute, endHour, endMinute] = timeRange.exec(text) ?? [];
  if (!startHour || !endHour) return { start: '', end: '' };
  return {
    start: `${startHour.padStart(2, '0')}:${startMinute}`,
    end: `${endHour.padStart(2, '0')}:${endMinute}`,
  };
}

/**
 * The text with weeks written in one way: 1-15周(单) for 1-15单周 and 1-15(单周), and 1-16周 for 1-16(周), as some schools
 * write it.
 */
export function plainWeekText(text: string): string {
  return text.replace(
    otherWeekForms,
    (_, weeksBefore, bare = '', half = bare) => `${weeksBefore}周${half && `(${half})`}`,
  );
}

/** Reads in which weeks a lesson is held: a character for each week of the term. A text that names none means all. */
export function parseWeekMask(text: string, weekCount: number): string {
  const isOdd = /单双?周|[（(]单双?[）)]/.test(text);
  const isEven = /双周|[（(]单?双[）)]/.test(text);
  const spans = [...text.matchAll(weeks)].flatMap(([, list = '']) => list.split(/[,，、]/).map(readSpan));
  const isHeld = (week: number) =>
    (spans.length === 0 || spans.some(([first, last]) => first <= week && week <= last)) &&
    (isOdd === isEven || isOdd === (week % 2 === 1));
  return Array.from({ length: weekCount }, (_, at) => (isHeld(at + 1) ? '1' : '0')).join('');
}

export function stripWeekText(text: string): string {
  // A line that begins with weeks stays one of its own.
  return text.replace(weeks, found => (found.includes('\n') ? '\n' : ' ')).replace(otherWeekWords, ' ');
}

export function stripPeriodText(text: string): string {
  return text.replace(periodLabels, ' ');
}

/** Whether a text stands at the edge of the table and names no course: 周一, 3月12日 周四, 第3节 08:00-08:45. */
export function isHeading(text: string): boolean {
  const others = stripPeriodText(text)
    .replace(new RegExp(timeRange, 'g'), '')
    .replace(/(?:星期|礼拜|周)\s*[一二三四五六日天1-7]/g, '')
    .replace(new RegExp(englishWeekday, 'gi'), '')
    .replace(dayOfMonth, '')
    .replace(/[\s\d:：()（）-]+/g, '');
  return others === '';
}

function readSpan(text: string): readonly [first: number, last: number] {
  const [first = 0, last = first] = text.split(/[-~—–至]/).map(Number);
  return [first, last];
}
