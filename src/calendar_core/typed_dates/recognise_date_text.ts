import type { DateTime } from '../../base/time/date_time.ts';
import { wallTimeInZone } from '../time/zone_conversion.ts';
import { choosePhrases, type UsedPhrases } from './choose_phrases.ts';
import { datesOf, type NamedDates, weekdayAlone } from './dates_of_phrases.ts';
import { readZone } from './named_zone.ts';
import { partOfDay } from './parts_of_day.ts';
import { plainText, usualForms, withoutBlanks } from './plain_text.ts';
import { type Phrase, readPhrases, readTermDay, readTermWeeks } from './read_phrases.ts';
import { week, weekdayCharacter } from './weekday_lists.ts';

/** What words can say of an item's dates, each by itself. */
export type DateField = 'zone' | 'day' | 'time' | 'length' | 'repeat';

export interface DateParseResult extends NamedDates {
  /** 北京时间: by whose clock the times are meant. Else by that of `now`. */
  readonly startTimezone: string | null;
}

/** Words that were understood. */
export interface RecognisedSpan {
  readonly start: number;
  readonly end: number;
  /** Only for its colour. */
  readonly kind: 'datetime' | 'recurrence';
  readonly fields: readonly DateField[];
}

export interface DateRecognition {
  readonly result: DateParseResult;
  /** In their order; exactly those that the result is made of. */
  readonly spans: readonly RecognisedSpan[];
}

/** Nobody calls a longer text a title: of a pasted one only the beginning is read, or each key would take its time. */
const mostRead = 1000;

interface ReadingPlace {
  /** On which a time without a day takes place. */
  readonly someDay?: DateTime | undefined;
  /** The first day of a term, from which 第8周周三 counts. */
  readonly firstWeek?: DateTime | null | undefined;
  /** By whose clock times are meant, unless words name another one: 旧金山时间16点. Days are those of `now`. */
  readonly zone?: string | null | undefined;
}

/** Reads days, times and repeats out of a title. Of several words of a kind the first ones count. */
export function recogniseDateText(
  text: string,
  now: DateTime,
  { someDay = now.date, firstWeek, zone = null }: ReadingPlace = {},
): DateRecognition {
  // The last word that is read is not the last one of the text.
  const { tight, places } = withoutBlanks(
    usualForms(text.length > mostRead ? `${text.slice(0, mostRead)}█` : text),
  );
  const plain = plainText(tight);
  const phrases = readPhrases(plain, now.date);
  const lesson = firstWeek && readTermDay(tight, firstWeek);
  if (lesson && !lesson.days?.date.isBefore(now.date)) phrases.unshift(lesson);
  // Without a term, a time says that an appointment is meant.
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
  const result = datesOf(used, {
    plain,
    now: clock,
    someDay: someDay.isSameDay(now) ? clock.date : someDay,
    // Nobody sees at a glance what is over elsewhere.
    isElsewhere: clockZone !== null,
    deed: time ? deedOf(time, all, tight) : '',
  });
  return { result: { ...result, startTimezone: used.zone?.zone ?? null }, spans };
}

/** What takes place at a time: all words between the one before it and the next. */
function deedOf(time: Phrase, phrases: readonly Phrase[], text: string): string {
  const times = phrases.filter(phrase => phrase.time);
  const at = times.indexOf(time);
  return text.slice(times[at - 1]?.end ?? 0, times[at + 1]?.start);
}

/** 下周下午3点, 第二天早上8点: on a day that nobody knows, not today. 暑假每周二 is on Tuesdays. */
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
    // 明早 and 每晚 are one word. 下周一到周五7点 has none for its repeat.
    if (previous?.end === start && (start === end || previous.end - previous.start === 1)) {
      spans[spans.length - 1] = { ...previous, end, fields: [...previous.fields, ...span.fields] };
    } else spans.push(span);
  }
  return spans;
}

function fieldsOf(phrase: Phrase, used: UsedPhrases): readonly DateField[] {
  const { zone, days, time, until, length, repeat } = phrase;
  if (phrase === used.end) return ['length'];
  // 3月1日到6月30日 tells the length of no lesson.
  if (days && used.repeat) return ['day'];
  if (zone) return ['zone'];
  if (repeat) return repeat.lastDay ? ['repeat', 'time', 'length'] : ['repeat'];
  if (length) return length.isLater ? ['day', 'time'] : ['length'];
  if (time) return until || time.end !== null ? ['time', 'length'] : ['time'];
  if (days) return days.last ? ['day', 'time', 'length'] : ['day'];
  return until ? ['repeat'] : ['time', 'length'];
}
