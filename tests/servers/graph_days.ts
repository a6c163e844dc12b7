/*
 * Works out on which dates a repeating event takes place, and whether a rule may be stored at all.
 * datesOf walks the calendar one day at a time from the start of the range and asks isDayOf about
 * each day, which leaves the "second Tuesday" kind of rule to isNth. faultOf looks at the same
 * rule before it is stored, since the day tests take its fields as they are. Nothing is kept
 * between calls.
 */
import { DateTime } from '../../src/base/time/date_time.ts';

/** How an event repeats, in the words of Outlook. */
export interface GraphRecurrence {
  readonly pattern: {
    readonly type: string;
    readonly interval: number;
    readonly daysOfWeek?: readonly string[];
    readonly firstDayOfWeek?: string;
    readonly index?: string;
    readonly dayOfMonth?: number;
    readonly month?: number;
  };
  readonly range: {
    readonly type: string;
    readonly startDate: string;
    readonly endDate?: string;
    readonly numberOfOccurrences?: number;
    readonly recurrenceTimeZone?: string;
  };
}

/**
 * The order matters twice: nameOf takes the name at weekday minus one, and weekly rules use the
 * position of firstDayOfWeek as an offset.
 */
const weekdays = ['monday', 'tuesday', 'wednesday', 'thursday', 'friday', 'saturday', 'sunday'];
const indexes = ['first', 'second', 'third', 'fourth'];
/** How many days are looked through. Nobody looks further ahead. */
const mostDays = 1_200;

/** The dates of a series, day by day: slow, and hard to get wrong. */
export function datesOf({ pattern, range }: GraphRecurrence): readonly string[] {
  const first = dateOf(range.startDate);
  // The last day itself is still looked at. An end date is used as given, and only the other range
  // types stop after mostDays.
  const last = range.type === 'endDate' ? dateOf(range.endDate ?? '') : first.addDays(mostDays);
  // Counts dates found, not days passed. Both limits hold, so a long numbered series may end at
  // the day limit with fewer dates.
  const count = range.type === 'numbered' ? (range.numberOfOccurrences ?? 0) : Number.POSITIVE_INFINITY;
  const dates: string[] = [];
  for (let day = first; !day.isAfter(last) && dates.length < count; day = day.addDays(1)) {
    if (isDayOf(pattern, first, day)) dates.push(day.formatDateKey());
  }
  return dates;
}

/** Why Outlook takes no such rule; null when it does. */
export function faultOf({ pattern, range }: GraphRecurrence, startDate: string): string | null {
  const { type, daysOfWeek = [], dayOfMonth = 0, month = 0 } = pattern;
  const isDay = dayOfMonth >= 1 && dayOfMonth <= 31;
  // Weekly and relative rules both land here, as does an unknown type, so each of them needs at
  // least one known day name.
  const hasDays = daysOfWeek.length > 0 && daysOfWeek.every(day => weekdays.includes(day));
  const isSound =
    (type === 'daily' || (type.startsWith('absolute') ? isDay : hasDays)) &&
    (!type.endsWith('Yearly') || (month >= 1 && month <= 12));
  // Written as a negation so that a missing interval, which compares as false, is refused as well.
  if (!isSound || !(pattern.interval >= 1)) return 'The recurrence pattern is not valid.';
  // Dates written year first sort as text in the order of time.
  if (range.endDate && range.endDate < startDate) return 'The range ends before it begins.';
  return range.startDate === startDate ? null : 'The range must begin with the event.';
}

function isDayOf(pattern: GraphRecurrence['pattern'], first: DateTime, day: DateTime): boolean {
  const { type, interval, daysOfWeek = [], firstDayOfWeek = 'sunday', dayOfMonth = 0, month } = pattern;
  const isMonth = type.endsWith('Yearly')
    ? day.month === month && (day.year - first.year) % interval === 0
    : (day.year * 12 + day.month - first.year * 12 - first.month) % interval === 0;
  switch (type) {
    case 'daily':
      return (day.epochDay - first.epochDay) % interval === 0;
    case 'weekly': {
      // Numbers the weeks so that each begins on firstDayOfWeek. Day 0 is taken as a Thursday: for
      // Monday weeks, day 3 gives floor(6 / 7) = 0 and day 4 gives 1. Without this, "every second
      // week" would count seven-day spans from the first date.
      const weekOf = (date: DateTime) =>
        Math.floor((date.epochDay + 3 - weekdays.indexOf(firstDayOfWeek)) / 7);
      return daysOfWeek.includes(nameOf(day)) && (weekOf(day) - weekOf(first)) % interval === 0;
    }
    case 'absoluteMonthly':
    case 'absoluteYearly': {
      // A month too short for the wanted day uses its last one: day 31 falls on 30 April.
      const isLast = day.addDays(1).month !== day.month;
      return isMonth && (day.day === dayOfMonth || (isLast && dayOfMonth > day.day));
    }
    default:
      return isMonth && isNth(pattern, day);
  }
}

function isNth({ daysOfWeek = [], index = 'first' }: GraphRecurrence['pattern'], day: DateTime): boolean {
  if (!daysOfWeek.includes(nameOf(day))) return false;
  // Begins at the first of the month, as the 15th gets the offset -14 for at = 0. In shorter
  // months it runs over, and the next filter drops those days.
  const others = Array.from({ length: 31 }, (_, at) => day.addDays(at + 1 - day.day));
  // All wanted weekdays are counted together, so "first" with Monday to Friday means the first
  // working day and not the first of each.
  const such = others.filter(one => one.month === day.month && daysOfWeek.includes(nameOf(one)));
  const at = such.findIndex(one => one.isSameDay(day));
  return index === 'last' ? at === such.length - 1 : at === indexes.indexOf(index);
}

function nameOf({ weekday }: DateTime): string {
  return weekdays[weekday - 1] ?? '';
}

function dateOf(text: string): DateTime {
  const date = DateTime.parse(text);
  if (!date) throw new Error(`No date: ${text}`);
  return date.date;
}
