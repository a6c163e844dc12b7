import { textHash } from '../../base/text/text_hash.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { type AlikeDays, DayJoiner, eachDay, moveDates } from '../../platform/alike_days.ts';
import type { SourceReminder } from '../plan/reminder_source.ts';
import type { ReminderMarks } from './accepted_reminders.ts';
import type { RemindedItem } from './reminded_item.ts';

/** One ringing of an item, as it is sent. Times are milliseconds since 1970. */
export interface CloudReminderRow {
  readonly client_id: string;
  readonly item_type: RemindedItem['type'];
  readonly calendar_id?: string;
  readonly title: string;
  readonly desc: string;
  readonly location: string;
  readonly timezone: string;
  readonly trigger_time: number;
  readonly start_time: number | null;
  /** Null for what goes on until it is done. */
  readonly duration: number | null;
  readonly all_day: boolean;
  /** Whether the reminder is about the end of the item. */
  readonly about_end?: boolean;
  /** Whether it comes when the clock shows that time, wherever the device is. */
  readonly by_clock: boolean;
  /** What a press on the reminder opens. */
  readonly payload: string;
  readonly reminder_id: string;
}

/** All ringings of one item. */
export interface ItemRows {
  readonly item: RemindedItem;
  readonly rows: readonly AlikeDays<CloudReminderRow>[];
}

const mostRows = 50;
/** So many rows of one item: the service takes no more with a request. */
const mostOfItem = 1000;
const dayMs = 86_400_000;
/** Rows that were made for an earlier plan: most reminders are in the next one, too. */
const knownRows = new WeakMap<SourceReminder, CloudReminderRow>();
const knownPatterns = new WeakMap<CloudReminderRow, string>();

/** The rows of all reminders, by the ids of their items. */
export function rowsByItem(reminders: readonly SourceReminder[]): ReadonlyMap<string, ItemRows> {
  const items = new Map<
    string,
    { readonly item: RemindedItem; readonly rows: Map<number, CloudReminderRow> }
  >();
  for (const reminder of reminders) {
    const { item } = reminder;
    if (!item) continue;
    const row = knownRows.get(reminder) ?? toRow(item, reminder);
    knownRows.set(reminder, row);
    const { rows } = items.get(item.clientId) ?? { rows: new Map<number, CloudReminderRow>() };
    rows.set(row.trigger_time, withTwin(row, rows.get(row.trigger_time)));
    items.set(item.clientId, { item, rows });
  }
  return new Map([...items].map(([id, { item, rows }]) => [id, { item, rows: joinDays(rows.values()) }]));
}

/** One row for two reminders at the same time, as an anniversary and its milestone may have them. */
function withTwin(row: CloudReminderRow, twin: CloudReminderRow | undefined): CloudReminderRow {
  if (!twin) return row;
  return twin.title === row.title ? twin : { ...twin, title: `${twin.title} / ${row.title}` };
}

function toRow(
  item: RemindedItem,
  { id, title, body, time, reading, begin, payload }: SourceReminder,
): CloudReminderRow {
  return {
    client_id: item.clientId,
    item_type: item.type,
    ...(item.calendarId !== undefined && { calendar_id: item.calendarId }),
    title,
    desc: item.description,
    location: body,
    timezone: item.timezone || deviceTimeZone().name,
    trigger_time: time,
    start_time: begin?.time ?? null,
    duration: begin?.length ?? null,
    all_day: begin?.isAllDay ?? false,
    ...(begin?.isEnd && { about_end: true }),
    by_clock: reading !== null,
    payload,
    reminder_id: id,
  };
}

function joinDays(rows: Iterable<CloudReminderRow>): readonly AlikeDays<CloudReminderRow>[] {
  const joiner = new DayJoiner({ dayOf, move: daysLater });
  for (const row of rows) {
    const pattern = knownPatterns.get(row) ?? joiner.patternOf(row);
    knownPatterns.set(row, pattern);
    joiner.add(row, pattern);
  }
  return joiner.join();
}

function dayOf({ trigger_time: time }: CloudReminderRow): number {
  return Math.floor(time / dayMs);
}

function daysLater(row: CloudReminderRow, days: number): CloudReminderRow {
  const { trigger_time: time, start_time: start, payload, reminder_id: id } = row;
  return {
    ...row,
    trigger_time: time + days * dayMs,
    start_time: start === null ? null : start + days * dayMs,
    payload: moveDates(payload, days),
    reminder_id: moveDates(id, days),
  };
}

export function marksOf({ item, rows }: ItemRows): ReminderMarks {
  const { name } = deviceTimeZone();
  return rows.map(({ days = [], ...row }) => {
    const mark = textHash(JSON.stringify([daysLater(row, -dayOf(row)), item.version, name]));
    return [mark, row.trigger_time, ...days];
  });
}

/** The rows for a service that takes no series: each day has one of its own, the next ones first. */
export function dayByDay({ item, rows }: ItemRows): ItemRows {
  const all = rows.flatMap(row => eachDay(row, daysLater));
  return { item, rows: all.sort((a, b) => a.trigger_time - b.trigger_time).slice(0, mostOfItem) };
}

/** Divides the items among requests. What the service had of an item is replaced, so its rows stay together. */
export function splitRowsIntoRequests(items: readonly ItemRows[]): readonly (readonly ItemRows[])[] {
  const requests: ItemRows[][] = [];
  let room = 0;
  for (const item of items) {
    if (item.rows.length > room) {
      requests.push([]);
      room = mostRows;
    }
    requests.at(-1)?.push(item);
    room -= item.rows.length;
  }
  return requests;
}
