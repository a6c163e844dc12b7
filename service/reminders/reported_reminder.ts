import { type AlikeDays, eachDay, moveDates } from '../../src/platform/alike_days.ts';
import { endOfReminded, lastCall } from '../../src/platform/reminded_times.ts';
import type { RemindedTime } from '../../src/platform/reminders.ts';
import { codes } from '../sync/kinds.ts';
import { Fields } from '../web/fields.ts';
import { badForm, Refusal } from '../web/refusal.ts';
import { knownZone, rulesOf, timeIn } from '../zone_time.ts';

/** What a mail or a push says of a reminder. */
export interface ReminderContent {
  readonly title: string;
  readonly place: string;
  /** Milliseconds since 1970; of whole days the midnight. Null: it names no time. */
  readonly start: number | null;
  readonly isAllDay: boolean;
  /** In milliseconds. Null: until it is done. */
  readonly length: number | null;
  /** Whether it reminds of the end. */
  readonly isEnd?: boolean;
  /** The time zone of the device. */
  readonly zone: string;
  /** Whether it comes when the clock shows that time, wherever the device is. */
  readonly isByClock?: boolean;
  /** The calendar in which an event lies. */
  readonly calendar?: string;
  /** What a press on it opens in the app: a day of a series, a lesson. */
  readonly payload?: string;
  /** What the app calls the reminder. */
  readonly reminderId?: string;
}

/** When a reminder is to ring, and what it says then. */
export interface TimedContent {
  readonly trigger: number;
  readonly content: ReminderContent;
}

/** One ringing of an item, as a device reports it. */
export interface ReportedReminder extends TimedContent {
  /** What the device calls the item. */
  readonly clientId: string;
  readonly kind: number;
  /** The id of its row; 0 when the device does not know it. */
  readonly source: number;
  /** The device holds all rows of the kind up to this clock. */
  readonly cursor: number;
}

const mostRows = 1000;
/** Days on which one reported row may ring: a series does so for a year and some days. */
const mostDays = 500;
const mostRingings = 30_000;
const dayMs = 86_400_000;
const longestId = 500;
const longestText = 500;
const kinds: ReadonlyMap<string, number> = new Map([
  ['event', codes.event],
  ['todo', codes.todo],
  ['course', codes.course],
  ['cycle', codes.cycle],
]);

/** The time zone of the device. */
export function readZone(fields: Fields): string {
  return knownZone(fields.text('timezone'));
}

export function readReminders(fields: Fields): readonly AlikeDays<ReportedReminder>[] {
  const rows = fields.list('reminders');
  if (rows.length > mostRows) throw new Refusal(badForm);
  const zone = readZone(fields);
  const reminders = rows.map(row => readReminder(Fields.of(row), zone));
  const ringings = reminders.reduce((sum, { days = [] }) => sum + days.length + 1, 0);
  if (ringings > mostRingings) throw new Refusal(badForm);
  return reminders;
}

/** The reminders with each day of a series for itself. */
export function eachReported(reported: readonly AlikeDays<ReportedReminder>[]): readonly ReportedReminder[] {
  return reported.flatMap(entry => eachDay(entry, daysLater));
}

function daysLater({ trigger, content, ...reminder }: ReportedReminder, days: number): ReportedReminder {
  const { start, payload = '', reminderId = '' } = content;
  const moved = {
    start: start === null ? null : start + days * dayMs,
    payload: moveDates(payload, days),
    reminderId: moveDates(reminderId, days),
  };
  return { ...reminder, trigger: trigger + days * dayMs, content: { ...content, ...moved } };
}

/**
 * Moves a reminder that goes by the clock to another zone, where clocks then show the same. One that belongs to a
 * moment stays.
 */
export function inZone<T extends TimedContent>(reminder: T, zone: string): T {
  const { trigger, content } = reminder;
  if (!content.isByClock || content.zone === zone) return reminder;
  const move = (time: number) => rulesOf(zone).instantOfReading(timeIn(content.zone, time).reading);
  const start = content.start === null ? null : move(content.start);
  return { ...reminder, trigger: move(trigger), content: { ...content, start, zone } };
}

/**
 * Whether a reminder still has to come. What the clocks there have passed is silent, unless it reminds of something
 * that is yet to come.
 */
export function isAhead({ trigger, content }: TimedContent, now: number): boolean {
  const reminder = { time: trigger, reading: null, begin: beginOf(content) };
  return Math.max(trigger, lastCall(rulesOf(content.zone), reminder)) > now;
}

/**
 * The time that a reminder names, as devices know it: after a flight, what goes by the clock still says the day and
 * time that were written.
 */
export function beginOf({
  start,
  isAllDay,
  isEnd = false,
  length = null,
  zone,
  isByClock = false,
}: ReminderContent): RemindedTime | null {
  if (start === null) return null;
  const reading = isByClock ? timeIn(zone, start).reading : null;
  return { time: start, reading, isAllDay, isEnd, length };
}

/** The time after which nobody wants to hear of a reminder. */
export function endOfReported(time: number, content: ReminderContent): number {
  return endOfReminded(rulesOf(content.zone), { time, reading: null, begin: beginOf(content) });
}

export function readClientIds(fields: Fields): readonly string[] {
  const ids = fields.list('client_ids');
  if (ids.length > mostRows) throw new Refusal(badForm);
  return ids.map(id => new Fields({ id }).text('id', longestId));
}

function readReminder(row: Fields, zone: string): AlikeDays<ReportedReminder> {
  const kind = kinds.get(row.text('item_type'));
  const clientId = row.text('client_id', longestId);
  if (kind === undefined || clientId === '') throw new Refusal(badForm);
  const days = row.has('days') ? row.list('days') : [];
  const isDay = (day: unknown): day is number => Number.isInteger(day) && Math.abs(Number(day)) <= mostDays;
  if (days.length > mostDays || !days.every(isDay)) throw new Refusal(badForm);
  const integer = (name: string) => (row.has(name) ? row.integer(name) : 0);
  return {
    clientId,
    trigger: row.instant('trigger_time'),
    kind,
    source: integer('source_id'),
    cursor: integer('source_cursor'),
    content: {
      title: row.words('title').slice(0, longestText),
      place: row.words('location').slice(0, longestText),
      start: row.has('start_time') ? row.instant('start_time') : null,
      isAllDay: row.flag('all_day'),
      length: row.has('duration') ? row.integer('duration') : null,
      isEnd: row.flag('about_end'),
      zone,
      isByClock: row.flag('by_clock'),
      calendar: row.text('calendar_id', longestId),
      payload: row.text('payload', longestId),
      reminderId: row.text('reminder_id', longestId),
    },
    days,
  };
}
