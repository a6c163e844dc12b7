import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { durationOf } from '../../base/time/duration.ts';
import type { SpecialDateData } from '../recurrence/special_date_data.ts';
import { wallTimeInZone } from '../time/zone_conversion.ts';
import { hoursLater } from './meant_hours.ts';
import { readZone } from './named_zone.ts';
import { endOfPart } from './parts_of_day.ts';
import { plainText, separators, usualForms, withoutBlanks } from './plain_text.ts';
import { movedTo, type Phrase, readPhrases, readTermDay } from './read_phrases.ts';
import { type NamedRepeat, readRepeat } from './repeat_rules.ts';

/** What words can say of an item's dates, each by itself. */
export type DateField = 'zone' | 'day' | 'time' | 'length' | 'repeat';

export interface DateParseResult {
  /** A wall reading; midnight when only a day was named, null when nothing was. */
  readonly start: DateTime | null;
  readonly end: DateTime | null;
  readonly allDay: boolean;
  /** For `ruleFromRepeatPhrase`. */
  readonly recurrence: JsonObject | null;
  /** Of a day or a repeat in the lunar calendar. */
  readonly specialData: SpecialDateData | null;
  /** 北京时间: by whose clock the times are meant. Else by that of `now`. */
  readonly startTimezone: string | null;
  /** 3点, without the part of the day: it was read as people mostly mean it. */
  readonly isBareHour: boolean;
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
  const found = choosePhrases(phrases, plain, tight);
  const { days, time, repeat, later } = found;
  const isOnOtherDay = !days && unknownDay.test(tight.slice(0, (repeat ?? time)?.start ?? 0));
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
    deed: time ? deedOf(time, phrases, tight) : '',
  });
  return { result: { ...result, startTimezone: used.zone?.zone ?? null }, spans };
}

/** What takes place at a time: all words from the time before it to the next one. */
function deedOf(time: Phrase, phrases: readonly Phrase[], text: string): string {
  const times = phrases.filter(phrase => phrase.time);
  const at = times.indexOf(time);
  return text.slice(times[at - 1]?.end ?? 0, time.start) + text.slice(time.end, times[at + 1]?.start);
}

/** 下周下午3点, 第二天早上8点: on a day that nobody knows, not today. */
const unknownDay = new RegExp(
  '^下+个?(?:周|星期|礼拜|月)|(?:[上下那半\\d一二三四五六七八九十]个?(?:周|星期|礼拜|月|学期|季度)|[明后新过跨]年' +
    '|(?:(?<![季调环细情关时音章])节|假期|[寒暑长]假|期间|当[天日晚]|那天|[次隔头改]天|次日|[前后]一天|第.{1,2}天|双十[一二]|618|[上中下]旬|[周月]中' +
    '|(?<![\\d一二三四五六七八九十])(?:二?十[一二三四五六七八九]|三十)|(?:[双单隔]|第.{1,3})(?:周|星期|礼拜)的?(?:周|星期|礼拜)?[一二三四五六日天]' +
    '|\\b(?:(?:mon|tue|wed|thu|fri|sat|sun)[a-z]*|tomorrow))的?)' +
    '(?:凌晨|[早晚]上|[上中下]午)?\\s*$',
  'i',
);

export const nothingRecognised: DateRecognition = {
  result: {
    ...{ start: null, end: null, allDay: false, recurrence: null, specialData: null },
    ...{ startTimezone: null, isBareHour: false },
  },
  spans: [],
};

type PhraseName =
  'zone' | 'days' | 'partOfDay' | 'time' | 'length' | 'repeat' | 'lastDay' | 'later' | 'allDay';
type UsedPhrases = { readonly [Name in PhraseName]?: Phrase | undefined };

/** With the verb that 吃药吃到周五 says again. */
const upTo = /(?:(.)(?<=\1.{1,9}))?(?:(?:一?直|截止)?[到至]|截止)\s*$/;
const eachWeek = /^(?:周|星期|礼拜)/;

function choosePhrases(phrases: readonly Phrase[], plain: string, text: string): UsedPhrases {
  const moved = phrases.find(({ days, time, start }) => (days ?? time) && movedTo.test(text.slice(0, start)));
  const repeat = phrases.find(phrase => phrase.repeat);
  // 每天吃药到周五 begins now.
  const upToDay = phrases.find(
    ({ days, start, end }) =>
      repeat && days && start !== moved?.start && (upTo.test(text.slice(0, start)) || text[end - 1] === '前'),
  );
  // 下午3点讨论明天的发布 takes place today, 下午3点讨论 明天 does not.
  const days =
    (moved?.days && moved) ??
    phrases.find((phrase, index) => {
      const { days, start, end } = phrase;
      const isBeside = separators.test(plain.slice(phrases[index - 1]?.end ?? start, start));
      return days && phrase !== upToDay && (isBeside || separators.test(plain.slice(end)));
    });
  const allDay = phrases.find(phrase => phrase.isAllDay);
  // 3月1日到6月30日每周三
  const isOfRepeat =
    repeat &&
    separators.test(plain.slice(days?.end, repeat.start)) &&
    !eachWeek.test(plain.slice(days?.start));
  // 6月3日-5日 are whole days: a time or a repeat elsewhere stays in the title.
  if (days?.days?.last && !isOfRepeat) return { days, allDay };
  if (repeat?.repeat?.lastDay) return { repeat, allDay };
  const series = {
    days,
    repeat,
    lastDay: repeat && upToDay && lastDayOf(repeat, upToDay, plain, text),
    allDay,
  };
  const time =
    phrases.find(phrase => phrase.time && moved && phrase.start >= moved.start) ??
    phrases.find(phrase => phrase.time);
  if (!time) return days || repeat ? series : { later: phrases.find(isLater), allDay };

  const hour = phrases[phrases.indexOf(time) + 1];
  const length = phrases.find(phrase => phrase.length && !isLater(phrase));
  return {
    ...series,
    ...(hour?.time?.completesPart ? { partOfDay: time, time: hour } : { time }),
    length: time.until || time.time?.end ? undefined : length,
  };
}

/** 每周五回家住到周日 only tells how long each one lasts. */
function lastDayOf(repeat: Phrase, day: Phrase, plain: string, text: string): Phrase | undefined {
  const next = repeat.repeat && readRepeat(plain, repeat.start, repeat.repeat.firstDay.addDays(1));
  if (!day.days || !next || day.days.date.isBefore(next.value.firstDay)) return undefined;
  const start = upTo.exec(text.slice(0, day.start))?.index ?? day.start;
  return { start, end: day.end, until: day.days.date };
}

function isLater({ length }: Phrase): boolean {
  return length?.isLater === true;
}

const usualLength = 60;
const usualTimeOfSeries = 20 * 60;

interface DatesContext {
  readonly plain: string;
  readonly now: DateTime;
  /** Of a time without a day. */
  readonly someDay: DateTime;
  readonly isElsewhere: boolean;
  readonly deed: string;
}

function datesOf(used: UsedPhrases, context: DatesContext): Omit<DateParseResult, 'startTimezone'> {
  const { now } = context;
  const { later, time, allDay } = used;
  const days = used.days?.days;
  const { repeat, day, hours } = momentOf(used, context);
  const last = repeat ? repeat.lastDay : days?.last;
  const lastOfSeries = used.lastDay?.until ?? days?.last;
  const at = (minutes: number) => day.with({ minute: minutes });
  const dates = {
    recurrence: repeat ? { ...repeat.phrase, until: lastOfSeries?.toIso() } : null,
    specialData: (repeat ?? days)?.specialData ?? null,
    isBareHour: time?.time?.bareHour !== undefined,
  };

  if (later?.length) {
    const moment = now
      .toUtc()
      .add(durationOf({ minutes: later.length.minutes }))
      .toDeviceTime();
    const start = moment.date.with({ hour: moment.hour, minute: moment.minute });
    return { ...dates, start, end: start.with({ minute: start.minute + usualLength }), allDay: false };
  }
  if (allDay || last) {
    return {
      ...dates,
      start: day,
      end: (last ?? day).with({ hour: 23, minute: 59, second: 59 }),
      allDay: true,
    };
  }
  const [start, end] = minutesOf(used, hours);
  const until = time?.until?.isAfter(at(start)) ? time.until : at(end);
  return { ...dates, start: at(start), end: until, allDay: false };
}

/** From the midnight that begins the day. */
function minutesOf({ time, length, repeat }: UsedPhrases, hoursLater: number): readonly [number, number] {
  const { start = repeat ? usualTimeOfSeries : 0, end, hasSureEnd } = time?.time ?? {};
  const from = start + hoursLater * 60;
  if (end) return [from, hasSureEnd ? end : end + hoursLater * 60];
  return [from, from + (length?.length?.minutes ?? usualLength)];
}

interface Moment {
  readonly day: DateTime;
  readonly repeat?: NamedRepeat | undefined;
  /** That its time is later than its number says. */
  readonly hours: number;
}

/** On its day or, if that time is over, the next one that it may mean. */
function momentOf(used: UsedPhrases, { plain, now, someDay, isElsewhere, deed }: DatesContext): Moment {
  const named = used.days?.days?.date;
  const time = used.time?.time;
  // A series begins on the first of its days that is not before the day beside it: 6月1日起每周三.
  const momentFrom = (from: DateTime): Omit<Moment, 'hours'> => {
    const repeat = used.repeat && readRepeat(plain, used.repeat.start, from)?.value;
    return { repeat, day: repeat?.firstDay ?? from };
  };
  const first = momentFrom(named ?? someDay);
  if (!time) return { ...first, hours: 0 };

  const [hours = 0] = hoursLater(time, deed, null);
  if (!first.day.isSameDay(now)) return { ...first, hours };
  const minute = now.hour * 60 + now.minute;
  const isDaily = used.repeat?.repeat?.phrase.freq === 'daily';
  const isExact = isElsewhere || isDaily || (used.repeat && time.partOfDay === undefined);
  const isToCome = (later: number) => {
    const [start, end] = minutesOf(used, later);
    return isExact ? start >= minute : Math.max(end, endOfPart(time.partOfDay ?? '')) > minute;
  };
  const next = nextDay(used, plain, first.day);
  // 今天9点 is in the evening once it is ten.
  const hoursToday = [...hoursLater(time, deed, now), ...(time.bareHour !== undefined && !next ? [12] : [])];
  const isToday = hoursToday.find(isToCome);
  if (isToday === undefined && next) return { ...momentFrom(next), hours };
  return { ...first, hours: isToday ?? hoursToday[0] ?? 0 };
}

/** When that what is over today comes again. 今天 and 3月5日 do not. */
function nextDay({ days, repeat }: UsedPhrases, plain: string, day: DateTime): DateTime | undefined {
  if (repeat || !days) return day.addDays(1);
  const words = plain.slice(days.start, days.end);
  if (weekdayAlone.test(words)) return day.addDays(7);
  return words === '周末' && day.weekday === 6 ? day.addDays(1) : undefined;
}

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
      // 3月1日到6月30日 tells the length of no lesson.
      fields: used.repeat && phrase.days ? (['day'] as const) : fieldsOf(phrase),
    } as const;
    const previous = spans.at(-1);
    // 明早 and 每晚 are one word.
    if (previous?.end === start && previous.end - previous.start === 1) {
      spans[spans.length - 1] = { ...previous, end, fields: [...previous.fields, ...span.fields] };
    } else spans.push(span);
  }
  return spans;
}

const weekdayAlone = /^(?:周|星期|礼拜).$/;

function fieldsOf({ zone, days, time, until, length, repeat }: Phrase): readonly DateField[] {
  if (zone) return ['zone'];
  if (repeat) return repeat.lastDay ? ['repeat', 'time', 'length'] : ['repeat'];
  if (length) return length.isLater ? ['day', 'time'] : ['length'];
  if (time) return until || time.end !== null ? ['time', 'length'] : ['time'];
  if (days) return days.last ? ['day', 'time', 'length'] : ['day'];
  return until ? ['repeat'] : ['time', 'length'];
}
