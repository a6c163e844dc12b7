import { DateTime } from '../../../base/time/date_time.ts';
import { daysOfSpan, type ShownSpan } from '../../../events/range/item_days.ts';
import type { MovedTimes } from '../../../month_grid/grid/month_page_options.ts';
import { minutesPerDay } from '../timed_tiles.ts';

/** The step of everything that is done by hand, in minutes. */
const quarter = 15;

interface Span {
  readonly start: DateTime;
  readonly end: DateTime;
}

export function timeOf(day: number, minute: number): DateTime {
  return DateTime.ofEpochDay(day).with({ minute });
}

function minuteOfDay({ hour, minute }: DateTime): number {
  return hour * 60 + minute;
}

function limit(value: number, least: number, most: number): number {
  return Math.min(Math.max(value, least), most);
}

function toQuarter(minute: number): number {
  return Math.round(minute / quarter) * quarter;
}

/**
 * The times of an event that was drawn from one time of a day to another, in either order. A press alone makes an hour.
 */
export function drawnTimes(day: number, from: number, to: number): Span {
  const top = Math.min(from, to);
  const start = limit(toQuarter(top), 0, minutesPerDay - quarter);
  const isPress = Math.abs(to - from) < quarter;
  const end = isPress ? start + 60 : limit(toQuarter(Math.max(from, to)), start + quarter, minutesPerDay);
  return { start: timeOf(day, start), end: timeOf(day, end) };
}

/** The hour that begins with the half hour that was pressed. */
export function pressedTimes(day: number, minute: number): Span {
  const start = limit(Math.floor(minute / 30) * 30, 0, minutesPerDay - 30);
  return { start: timeOf(day, start), end: timeOf(day, start + 60) };
}

/** An item that was taken hold of on one of its days. */
interface Grabbed {
  readonly entry: ShownSpan;
  readonly day: number;
}

/**
 * The times of an item after the upper edge of the grabbed piece was let go at a time of a day. What lasted all day
 * takes place at that time from then on. Null when nothing changes.
 */
export function timesAtHour({ entry, day }: Grabbed, target: number, minute: number): MovedTimes | null {
  const at = limit(toQuarter(minute), 0, minutesPerDay - quarter);
  const { first, last } = daysOfSpan(entry);
  if (entry.allDay) {
    const start = timeOf(target - (day - first), at);
    return {
      start,
      end: last > first ? start.addDays(last - first) : start.with({ minute: (at % 60) + 60 }),
      allDay: false,
    };
  }
  const startMinute = minuteOfDay(entry.start);
  // The piece of a later day begins at its midnight.
  const before = day > first ? (day - first) * minutesPerDay - startMinute : 0;
  const start = timeOf(target, at - before);
  return start.equals(entry.start.asWall()) ? null : { start };
}

/** The day of an item that took place at a time and was let go above the hours: it lasts all day from then on. */
export function wholeDay(target: number): MovedTimes {
  const day = DateTime.ofEpochDay(target);
  return { start: day, end: day, allDay: true };
}

/**
 * The times of an item after one of its ends was moved on the day that was taken hold of, at most to the midnights of
 * that day. At least a quarter of an hour is left.
 */
export function stretchedTimes(entry: ShownSpan, day: number, edge: 'start' | 'end', minute: number): Span {
  const [start, end] = [entry.start.asWall(), (entry.end ?? entry.start).asWall()];
  const minuteFrom = (time: DateTime) => (time.epochDay - day) * minutesPerDay + minuteOfDay(time);
  const at = limit(toQuarter(minute), 0, minutesPerDay);
  if (edge === 'end') {
    const least = (Math.floor(minuteFrom(start) / quarter) + 1) * quarter;
    return { start, end: timeOf(day, Math.max(at, least)) };
  }
  const most = (Math.ceil(minuteFrom(end) / quarter) - 1) * quarter;
  return { start: timeOf(day, Math.min(at, most)), end };
}
