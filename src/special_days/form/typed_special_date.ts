import type { DateTime } from '../../base/time/date_time.ts';
import { type PickedDate, toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { SpecialDateData } from '../../calendar_core/recurrence/special_date_data.ts';
import { type FormDates, noDates } from '../../calendar_core/typed_dates/form_dates.ts';
import {
  type DateRecognition,
  nothingRecognised,
  recogniseDateText,
} from '../../calendar_core/typed_dates/recognise_date_text.ts';
import { stripRecognisedTokens } from '../../calendar_core/typed_dates/strip_recognised_tokens.ts';
import { pickedDateOf } from '../../events/special_days/special_dates.ts';
import { firstDateOf } from './special_day_event.ts';
import type { SpecialDayKind } from './special_day_kind.ts';

/**
 * A date with a year that may have passed: 农历1958年三月初八, 88年5月20日, 去年10月1日. Titles of other items look ahead, and have
 * no use for such years.
 */
const formerYear =
  /(?<calendar>[农阴旧]历\s*)?(?<!\d)(?<year>\d{4}|\d\d|[今去前])年(?=\s*(?:[农阴旧]历\s*)?闰?[\d正一二三四五六七八九十冬腊]{1,2}月)/;

/** A day in numbers: 妈妈3.8, 小王10/3. They are no price, since nobody gives a birthday one. */
const dayInNumbers = /(?<![\d./-])(\d{1,2})[./](\d{1,2})(?![\d./%-])/;

/** A date with its calendar behind it: 8月15日（农历） */
const calendarAfter = /(\d{1,2}月\d{1,2}[日号]?)\s*[（(]?([农阴旧]历)[）)]?/;

/** Reads the day on which something began. Its year is 0 where only month and day are named. */
export function recogniseSpecialDate(kind: SpecialDayKind, text: string, now: DateTime): DateRecognition {
  const former = formerYear.exec(text);
  const { calendar = '', year: yearText } = former?.groups ?? {};
  const rest = text
    .replace(formerYear, words => calendar + ' '.repeat(words.length - calendar.length))
    .replace(dayInNumbers, '$1月$2')
    .replace(calendarAfter, (words, day, named) => (named + day).padEnd(words.length));
  const { result, spans } = recogniseDateText(rest, now);
  const span = spans.find(({ fields }) => fields.includes('day') || fields.includes('repeat'));
  if (!result.start || !span) return nothingRecognised;
  const start = Math.min(former?.index ?? span.start, span.start);
  const after = calendarAfter.exec(text);
  const end = Math.max(span.end, after ? after.index + after[0].length : 0);
  const words = text.slice(start, end);
  const { start: next, specialData } = result;
  const read = specialData ? pickedDateOf(specialData, next) : toPickedDate(next);
  const isDate = /\d|月/.test(words);
  // A weekday such as 周五 is no day of a year, but may be somebody's name.
  if (!isDate && !/^[今明后]天$/.test(words)) return nothingRecognised;
  // People may have married 今天, but hardly anybody's mother was born on it: so the year is this one only for
  // anniversaries.
  const isOfThisYear = kind === 'anniversary' && !isDate;
  const year = yearText ? fullYear(yearText, now) : /\d{4}/.test(words) || isOfThisYear ? read.year : 0;
  const dates = formDatesOf(kind, { ...read, year }, now);
  if (!dates.start) return nothingRecognised;
  return {
    result: { ...nothingRecognised.result, ...dates, recurrence: null, startTimezone: null },
    spans: [{ start, end, kind: 'datetime', fields: ['day'] }],
  };
}

/** A year in four figures: 88 is 1988, 08 is 2008. */
function fullYear(text: string, { year }: DateTime): number {
  const yearsAgo = '今去前'.indexOf(text);
  if (yearsAgo !== -1) return year - yearsAgo;
  const number = Number(text);
  if (text.length === 4) return number;
  const century = year - (year % 100);
  return century + number > year ? century - 100 + number : century + number;
}

/**
 * Tells whether a title is about a birthday or an anniversary: 老婆生日1988年5月20日 is, 妈妈生日蛋糕 is not, nor is a party in the
 * evening.
 */
export function specialDayMeant(text: string, now: DateTime): 'birthday' | 'anniversary' | null {
  const kind = text.includes('生日') ? 'birthday' : text.includes('纪念日') ? 'anniversary' : null;
  const isTimed = kind && recogniseDateText(text, now).spans.some(({ fields }) => fields.includes('time'));
  const name = kind && !isTimed && stripRecognisedTokens(text, recogniseSpecialDate(kind, text, now).spans);
  return name && /(?:(?<!过)生日|纪念日)[是为]?$/.test(name) ? kind : null;
}

/** The date in the form in which the field for titles knows the dates of all items. */
export function formDatesOf(kind: SpecialDayKind, date: PickedDate | null, today: DateTime): FormDates {
  const start = date && firstDateOf(kind, date, today);
  if (!start) return { ...noDates, allDay: true };
  const { year: originYear, month, day, isLunar, isLeapMonth } = date;
  const lunarDay = isLunar && { lunarMonth: month, lunarDay: day };
  const specialData = new SpecialDateData({ type: kind, originYear, isLunar, isLeapMonth, ...lunarDay });
  return { ...noDates, start, end: start, allDay: true, specialData };
}

/** The date that `formDatesOf` was given. */
export function pickedDateIn({ start, specialData }: FormDates): PickedDate | null {
  if (!start) return null;
  if (!specialData) return toPickedDate(start);
  return { ...pickedDateOf(specialData, start), year: specialData.originYear };
}
