import type { JsonObject } from '../../base/text/json_object.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { durationOf } from '../../base/time/duration.ts';
import type { SpecialDateData } from '../recurrence/special_date_data.ts';
import type { UsedPhrases } from './choose_phrases.ts';
import { hoursLater, isDoneByDay } from './meant_hours.ts';
import { endOfPart } from './parts_of_day.ts';
import { type NamedRepeat, readRepeat } from './repeat_rules.ts';
import type { NamedTime } from './time_rules.ts';
import { week } from './weekday_lists.ts';

export interface NamedDates {
  /** A wall reading; midnight when only a day was named, null when nothing was. */
  readonly start: DateTime | null;
  readonly end: DateTime | null;
  readonly allDay: boolean;
  /** How it repeats, as `ruleFromRepeatPhrase` reads it. */
  readonly recurrence: JsonObject | null;
  /** The lunar date of a day or a repeat in the lunar calendar. */
  readonly specialData: SpecialDateData | null;
  /** Whether the hour stands without a part of the day, as in 3点: it was read as people mostly mean it. */
  readonly isBareHour: boolean;
}

/** Finds a weekday alone, such as 周三, which returns each week. */
export const weekdayAlone = new RegExp(`^${week}.$`);

const usualLength = 60;
const usualTimeOfSeries = 20 * 60;

interface DatesContext {
  readonly plain: string;
  readonly now: DateTime;
  /** The day of a time that names none. */
  readonly someDay: DateTime;
  readonly isElsewhere: boolean;
  readonly deed: string;
}

export function datesOfPhrases(used: UsedPhrases, context: DatesContext): NamedDates {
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
  const until = time?.until ?? (used.end?.time && used.end.until?.with({ minute: minuteOf(used.end.time) }));
  return { ...dates, start: at(start), end: until?.isAfter(at(start)) ? until : at(end), allDay: false };
}

/** Start and end in minutes after the midnight that begins the day. */
function minutesOf(
  { time, end: last, length, repeat }: UsedPhrases,
  hoursLater: number,
): readonly [number, number] {
  const { start = repeat ? usualTimeOfSeries : 0, end, hasSureEnd } = time?.time ?? {};
  const from = start + hoursLater * 60;
  if (last?.time) return [from, firstAfter(from, last.time)];
  if (end) return [from, hasSureEnd ? end : end + hoursLater * 60];
  return [from, from + (length?.length?.minutes ?? usualLength)];
}

function minuteOf(time: NamedTime): number {
  return time.start + (hoursLater(time, '', null)[0] ?? 0) * 60;
}

/** The next such time after `from`: 23:55飞机到02:25 lands the next day. */
function firstAfter(from: number, { start, bareHour }: NamedTime): number {
  const step = (bareHour === undefined ? 24 : 12) * 60;
  return start > from ? start : start + Math.floor((from - start) / step + 1) * step;
}

interface Moment {
  readonly day: DateTime;
  readonly repeat?: NamedRepeat | undefined;
  /** By how many hours the time is later than its number says. */
  readonly hours: number;
}

/** The moment that the words mean: on their day or, if that time is over, the next one that they may mean. */
function momentOf(used: UsedPhrases, { plain, now, someDay, isElsewhere, deed }: DatesContext): Moment {
  const named = used.days?.days?.date;
  const time = used.time?.time;
  // A series begins on the first of its days that is not before the day beside it: 6月1日起每周三.
  const momentFrom = (from: DateTime): Omit<Moment, 'hours'> => {
    const { start = 0, repeatFrom } = used.repeat ?? {};
    const read = repeatFrom ?? (day => readRepeat(plain, start, day)?.value ?? null);
    const repeat = (used.repeat && read(from)) ?? undefined;
    return { repeat, day: repeat?.firstDay ?? from };
  };
  const first = momentFrom(named ?? someDay);
  if (!time) return { ...first, hours: 0 };

  const onAnyDay = () => hoursLater(time, deed, null, used.repeat !== undefined)[0] ?? 0;
  // At midnight nothing of the day is over yet. Sentences that go on about a day are read from there: 明天3点开会，4点半接孩子.
  if (!first.day.isSameDay(now) || now.isMidnight) return { ...first, hours: onAnyDay() };
  const minute = now.hour * 60 + now.minute;
  const isDaily = used.repeat?.repeat?.phrase.freq === 'daily';
  const isBare = time.bareHour !== undefined;
  // Somebody who asks for a reminder means a time that is still to come.
  const isReminder = isBare && /(?<!提前.*)(?:提醒|叫)我/.test(deed);
  const isExact = isElsewhere || isDaily || isReminder || (used.repeat && time.partOfDay === undefined);
  const isToCome = (later: number) => {
    const [start, end] = minutesOf(used, later);
    return isExact ? start >= minute : Math.max(end, endOfPart(time.partOfDay ?? '')) > minute;
  };
  const next = nextDay(used, plain, first.day);
  // Said in the afternoon, 今天9点 is in the evening, and so is 9点提醒我吃药.
  const isTonight = isReminder && time.bareHour !== 12 && !isDoneByDay(deed);
  const isEvening = isBare && now.hour >= 12 && (!next || isTonight);
  // A series has one hour, whenever it is typed.
  const hoursToday = used.repeat
    ? [onAnyDay()]
    : [...hoursLater(time, deed, now), ...(isEvening ? [12] : [])];
  const isToday = hoursToday.find(isToCome);
  if (isToday === undefined && next) return { ...momentFrom(next), hours: onAnyDay() };
  return { ...first, hours: isToday ?? hoursToday[0] ?? 0 };
}

/** The day that the words mean once their time is over today. 今天 and 3月5日 mean no other. */
function nextDay({ days, repeat }: UsedPhrases, plain: string, day: DateTime): DateTime | undefined {
  if (repeat || !days) return day.addDays(1);
  const words = plain.slice(days.start, days.end);
  if (weekdayAlone.test(words)) return day.addDays(7);
  return words === '周末' && day.weekday === 6 ? day.addDays(1) : undefined;
}
