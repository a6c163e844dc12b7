import { DateTime } from '../../src/base/time/date_time.ts';
import { daysOfRrule } from '../../src/calendar_core/ics/rrule_days.ts';
import { readRruleParts } from '../../src/calendar_core/ics/rrule_parts.ts';
import { formatIcsDateTime } from '../../src/calendar_core/ics/values.ts';
import { resolveTimeZone } from '../../src/calendar_core/time/resolve_time_zone.ts';

export interface GoogleTime {
  readonly date?: string;
  readonly dateTime?: string;
  readonly timeZone?: string;
}

/** An event as Google tells of it. What only Google and other programs know is there too. */
export interface GoogleEvent {
  readonly id: string;
  readonly status?: string;
  readonly summary?: string;
  readonly start?: GoogleTime;
  readonly end?: GoogleTime;
  readonly recurrence?: readonly string[];
  readonly recurringEventId?: string;
  readonly originalStartTime?: GoogleTime;
  readonly [name: string]: unknown;
}

/** How many days of a series there are at most. Nobody looks further ahead. */
const mostDays = 400;

/** When the days of a series begin. */
export function startsOf({ start = {}, recurrence = [] }: GoogleEvent): readonly GoogleTime[] {
  const first = wallTimeOf(start);
  const named = (name: string) =>
    recurrence
      .filter(line => line.startsWith(name))
      .flatMap(line => line.slice(line.indexOf(':') + 1).split(','))
      .map(text => keyOf(start, text));
  const rule = recurrence.find(line => line.startsWith('RRULE:'));
  const parts = rule === undefined ? null : readRruleParts(rule);
  const days = parts ? daysOfRrule(parts, first, first.epochDay + mostDays) : [];
  const until = parts?.until ? keyOf(start, parts.until) : '9';
  const byRule = [first, ...days.map(day => first.addDays(day - first.epochDay))].map(day =>
    textOf(start, day),
  );
  const excluded = new Set(named('EXDATE'));
  const kept = [...byRule.filter(day => day <= until), ...named('RDATE')].filter(day => !excluded.has(day));
  return [...new Set(kept)].sort().map(day => timeOf(start, DateTime.parse(day) ?? first));
}

/** One day of a series that nobody has changed alone. */
export function dayOf(series: GoogleEvent, originalStartTime: GoogleTime): GoogleEvent {
  const { recurrence: _, start = {}, end = {}, ...others } = series;
  const length = wallTimeOf(end).since(wallTimeOf(start));
  return {
    ...others,
    id: dayIdOf(series, originalStartTime),
    start: originalStartTime,
    end: timeOf(end, wallTimeOf(originalStartTime).add(length)),
    recurringEventId: series.id,
    originalStartTime,
  };
}

/** The id of a day, which nobody should be able to guess. */
export function dayIdOf({ id }: GoogleEvent, time: GoogleTime): string {
  return `${id}_${instantOf(time).toString(32)}`;
}

export function isSameTime(one: GoogleTime = {}, other: GoogleTime = {}): boolean {
  return Boolean(one.date) === Boolean(other.date) && instantOf(one) === instantOf(other);
}

/** A time as it comes back: with the offset of its zone. */
export function normalTime(time: GoogleTime, calendarZone: string): GoogleTime {
  if (time.date) return { date: time.date };
  const timeZone = time.timeZone ?? calendarZone;
  return timeOf({ timeZone }, wallTimeOf({ ...time, timeZone }));
}

export function instantOf({ date, dateTime = '', timeZone }: GoogleTime): number {
  if (date) return DateTime.parse(date)?.reading ?? Number.NaN;
  const time = DateTime.parse(dateTime);
  if (!time) return Number.NaN;
  return time.kind === 'wall'
    ? (rulesOf(timeZone)?.instantOfReading(time.reading) ?? Number.NaN)
    : time.instant;
}

function timeOf({ date, timeZone = 'UTC' }: GoogleTime, wallTime: DateTime): GoogleTime {
  if (date) return { date: wallTime.formatDateKey() };
  const rules = rulesOf(timeZone);
  const zoned = rules && DateTime.inZone(rules.instantOfReading(wallTime.reading), rules);
  return { dateTime: zoned?.toIso().replace('.000', '') ?? '', timeZone };
}

/** The time that the clock of the event shows. */
function wallTimeOf(time: GoogleTime): DateTime {
  const rules = rulesOf(time.timeZone);
  if (time.date || !rules) return DateTime.ofReading(instantOf(time));
  return DateTime.inZone(instantOf(time), rules).asWall();
}

/** Names a day of a series by its start on the clock of the series. */
function keyOf(start: GoogleTime, text: string): string {
  const time = DateTime.parse(text) ?? DateTime.ofReading(0);
  const rules = rulesOf(start.timeZone);
  return textOf(start, time.kind === 'wall' || !rules ? time : time.toZone(rules).asWall());
}

function textOf({ date }: GoogleTime, wallTime: DateTime): string {
  return date ? wallTime.formatDateKey() : formatIcsDateTime(wallTime);
}

function rulesOf(timeZone = 'UTC') {
  return resolveTimeZone(timeZone);
}
