import type { DateTime } from '../../base/time/date_time.ts';
import { wallTimeInZone } from '../time/zone_conversion.ts';
import { choosePhrases, type UsedPhrases } from './choose_phrases.ts';
import { datesOfPhrases, type NamedDates, weekdayAlone } from './dates_of_phrases.ts';
import { readZone } from './named_zone.ts';
import { partOfDay } from './parts_of_day.ts';
import { plainText, usualForms, withoutBlanks } from './plain_text.ts';
import { type Phrase, readPhrases, readTermDay, readTermWeeks } from './read_phrases.ts';
import { week, weekdayCharacter } from './weekday_lists.ts';

/** What words can say of an item's dates, each by itself. */
export type DateField = 'zone' | 'day' | 'time' | 'length' | 'repeat';

export interface DateParseResult extends NamedDates {
  /** The zone that the words name: 北京时间 tells by whose clock the times are meant. Null when they name none. */
  readonly startTimezone: string | null;
}

/** A stretch of the text that was understood. */
export interface RecognisedSpan {
  readonly start: number;
  readonly end: number;
  /** Decides nothing but the colour in which the words are marked. */
  readonly kind: 'datetime' | 'recurrence';
  readonly fields: readonly DateField[];
}

export interface DateRecognition {
  readonly result: DateParseResult;
  /** The words that the result is made of, and no others, in their order. */
  readonly spans: readonly RecognisedSpan[];
}

/** Nobody calls a longer text a title: of a pasted one only the beginning is read, or each key would take its time. */
const mostRead = 1000;

interface ReadingPlace {
  /** The day of a time that names none; otherwise today. */
  readonly someDay?: DateTime | undefined;
  /** The first day of a term, from which 第8周周三 counts. */
  readonly firstWeek?: DateTime | null | undefined;
  /** The zone by whose clock times are meant, unless words name another one: 旧金山时间16点. Days are those of `now`. */
  readonly zone?: string | null | undefined;
}

/** Reads days, times and repeats out of a title. Of several words of a kind the first ones count. */
export function recogniseDateText(
  text: string,
  now: DateTime,
  { someDay = now.date, firstWeek, zone = null }: ReadingPlace = {},
): DateRecognition {
  // Marks that the text goes on: its last word that is read does not end the title.
  const { tight, places } = withoutBlanks(
    usualForms(text.length > mostRead ? `${text.slice(0, mostRead)}█` : text),
  );
  const plain = plainText(tight);
  const phrases = readPhrases(plain, now.date);
  const lesson = firstWeek && readTermDay(tight, firstWeek);
  if (lesson && !lesson.days?.date.isBefore(now.date)) phrases.unshift(lesson);
  // Without a term, 双周周三 is a repeat only beside a time, which tells that an appointment is meant.
  const countsWeeks = firstWeek || phrases.some(({ time }) => time);
  const weeks = countsWeeks ? readTermWeeks(tight, firstWeek ?? null, now.date) : null;
  // 周三 of 双周周三 is no day of its own.
  const all = weeks
    ? [weeks, ...phrases.filter(({ start, end }) => end <= weeks.start || start >= weeks.end)]
    : phrases;
  const found = choosePhrases(all, plain, tight);
  const { days, time, repeat, later } = found;
  const before = tight.slice(0, (repeat ?? time)?.start ?? 0);
  const isInHolidays = repeat?.repeat?.phrase.byWeekdays !== undefined && /假期?$/.test(before);
  const isOnOtherDay = !days && !isInHolidays && unknownDay.test(before);
  if (isOnOtherDay || !(days || time || repeat || later)) {
    return {
      ...nothingRecognised,
      result: { ...nothingRecognised.result, allDay: found.allDay !== undefined },
    };
  }
  const used = { ...found, zone: time || later ? readZone(tight) : undefined };
  const spans = spansOf(used, plain).map(span => ({
    ...span,
    start: places[span.start] ?? 0,
    end: (places[span.end - 1] ?? 0) + 1,
  }));
  const clockZone = used.zone?.zone ?? zone;
  const clock = wallTimeInZone(now, clockZone);
  const result = datesOfPhrases(used, {
    plain,
    now: clock,
    someDay: someDay.isSameDay(now) ? clock.date : someDay,
    // By the clock of another place, nobody sees at a glance that a time has begun already: it means the next one.
    isElsewhere: clockZone !== null,
    deed: time ? deedOf(time, all, tight) : '',
  });
  return { result: { ...result, startTimezone: used.zone?.zone ?? null }, spans };
}

/** What takes place at a time: all words between the time before it and the next. */
function deedOf(time: Phrase, phrases: readonly Phrase[], text: string): string {
  const times = phrases.filter(phrase => phrase.time);
  const at = times.indexOf(time);
  return text.slice(times[at - 1]?.end ?? 0, times[at + 1]?.start);
}

/**
 * Words for a day that nobody knows, right before a time or a repeat: 下周下午3点, 第二天早上8点. It is not today. 暑假每周二 is on
 * Tuesdays.
 */
const unknownDay = new RegExp(
  `^下+个?(?:${week}|月)|(?:[上下那半\\d一二三四五六七八九十]个?(?:${week}|月|学期|季度)|[明后新过跨]年` +
    '|(?:(?<![季调环细情关时音章])节|假期|[寒暑长]假|期间|当[天日晚]|那天|[次隔头改]天|次日|[前后]一天|第.{1,2}天|双十[一二]|618|[上中下]旬|[周月]中' +
    `|(?<![\\d一二三四五六七八九十])(?:二?十[一二三四五六七八九]|三十)|(?:[双单隔]|第.{1,3})${week}的?${week}?${weekdayCharacter}` +
    '|\\b(?:(?:mon|tue|wed|thu|fri|sat|sun)[a-z]*|tomorrow))的?)' +
    `${partOfDay}?\\s*$`,
  'i',
);

export const nothingRecognised: DateRecognition = {
  result: {
    start: null,
    end: null,
    allDay: false,
    recurrence: null,
    specialData: null,
    startTimezone: null,
    isBareHour: false,
  },
  spans: [],
};

function spansOf(used: UsedPhrases, plain: string): readonly RecognisedSpan[] {
  const phrases = Object.values(used).filter(phrase => phrase !== undefined);
  const spans: RecognisedSpan[] = [];
  for (const phrase of phrases.sort((a, b) => a.start - b.start)) {
    const { start, end } = phrase;
    const isRecurrence = phrase.repeat !== undefined || weekdayAlone.test(plain.slice(start, end));
    const span = {
      start,
      end,
      kind: isRecurrence ? 'recurrence' : 'datetime',
      fields: fieldsOf(phrase, used),
    } as const;
    const previous = spans.at(-1);
    // 明早 and 每晚 are marked as one word. The repeat of 下周一到周五7点 has no words of its own.
    if (previous?.end === start && (start === end || previous.end - previous.start === 1)) {
      spans[spans.length - 1] = { ...previous, end, fields: [...previous.fields, ...span.fields] };
    } else spans.push(span);
  }
  return spans;
}

function fieldsOf(phrase: Phrase, used: UsedPhrases): readonly DateField[] {
  const { zone, days, time, until, length, repeat } = phrase;
  if (phrase === used.end) return ['length'];
  // 3月1日到6月30日 of a repeat does not tell how long each lesson takes.
  if (days && used.repeat) return ['day'];
  if (zone) return ['zone'];
  if (repeat) return repeat.lastDay ? ['repeat', 'time', 'length'] : ['repeat'];
  if (length) return length.isLater ? ['day', 'time'] : ['length'];
  if (time) return until || time.end !== null ? ['time', 'length'] : ['time'];
  if (days) return days.last ? ['day', 'time', 'length'] : ['day'];
  return until ? ['repeat'] : ['time', 'length'];
}
