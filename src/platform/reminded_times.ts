import { DateTime } from '../base/time/date_time.ts';
import type { ZoneRules } from '../base/time/zone_rules.ts';
import type { PlannedMoment, PlannedReminder } from './reminders.ts';

type Times = Pick<PlannedReminder, 'time' | 'reading' | 'begin'>;

const hourMs = 3_600_000;
const dayMs = 24 * hourMs;
/** A reminder of something that has been over for longer than this is not told any more. */
const worthTelling = 7 * dayMs;

/** What the clocks of a zone show at a planned moment. */
export function momentIn(zone: ZoneRules, { time, reading }: PlannedMoment): DateTime {
  // When clocks go back they show an hour twice; the instant of the plan says which of the two is meant.
  const isPlannedHere = reading === null || time + zone.offsetAt(time) === reading;
  return DateTime.inZone(isPlannedHere ? time : zone.instantOfReading(reading), zone);
}

/**
 * Until when a reminder that was missed still rings. Whoever wakes the machine up before a meeting wants to hear of it.
 */
export function lastCall(zone: ZoneRules, reminder: Times): number {
  const time = momentIn(zone, reminder).instant;
  if (!reminder.begin) return time;
  const { length, isAllDay } = reminder.begin;
  const start = momentIn(zone, reminder.begin);
  if (isAllDay) return Math.max(time, zone.instantOfReading((start.epochDay + 1) * dayMs));
  return time <= start.instant ? start.instant : start.instant + (length ?? 0);
}

/** When the thing that a reminder is about is over. */
export function endOfReminded(zone: ZoneRules, reminder: Times): number {
  const { begin } = reminder;
  const time = momentIn(zone, reminder).instant;
  const start = begin ? momentIn(zone, begin).instant : time;
  // Many meetings are entered without an end.
  const end = start + (begin && begin.length !== null ? Math.max(begin.length, hourMs) : dayMs);
  // A reminder that comes with the end or later is about something to be done then, for which there is a day.
  return begin?.isEnd || time >= end ? Math.max(end, time + dayMs) : end;
}

export function isLongOver(zone: ZoneRules, reminder: Times, now: number): boolean {
  return endOfReminded(zone, reminder) + worthTelling < now;
}
