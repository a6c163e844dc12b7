import { DateTime } from '../base/time/date_time.ts';
import type { ZoneRules } from '../base/time/zone_rules.ts';
import type { PlannedMoment, PlannedReminder } from './reminders.ts';

type Times = Pick<PlannedReminder, 'time' | 'reading' | 'begin'>;

const hourMs = 3_600_000;
const dayMs = 24 * hourMs;
/** What is over for so long, nobody wants to hear of. */
const worthTelling = 7 * dayMs;

/** What the clocks of a zone show then. */
export function momentIn(zone: ZoneRules, { time, reading }: PlannedMoment): DateTime {
  // When clocks go back they show an hour twice, and only the plan knows which one is meant.
  const isPlannedHere = reading === null || time + zone.offsetAt(time) === reading;
  return DateTime.inZone(isPlannedHere ? time : zone.instantOfReading(reading), zone);
}

/** Until then a reminder that comes late still rings: whoever wakes the machine up before a meeting wants to hear of it. */
export function lastCall(zone: ZoneRules, reminder: Times): number {
  const time = momentIn(zone, reminder).instant;
  if (!reminder.begin) return time;
  const { length, isAllDay } = reminder.begin;
  const start = momentIn(zone, reminder.begin);
  if (isAllDay) return Math.max(time, zone.instantOfReading((start.epochDay + 1) * dayMs));
  return time <= start.instant ? start.instant : start.instant + (length ?? 0);
}

/** When that is over of which it reminds. */
export function endOfReminded(zone: ZoneRules, reminder: Times): number {
  const { begin } = reminder;
  const time = momentIn(zone, reminder).instant;
  const start = begin ? momentIn(zone, begin).instant : time;
  // Many meetings have no end.
  const end = start + (begin && begin.length !== null ? Math.max(begin.length, hourMs) : dayMs);
  // What comes with the end or later is about something that is to be done then.
  return begin?.isEnd || time >= end ? Math.max(end, time + dayMs) : end;
}

export function isLongOver(zone: ZoneRules, reminder: Times, now: number): boolean {
  return endOfReminded(zone, reminder) + worthTelling < now;
}
