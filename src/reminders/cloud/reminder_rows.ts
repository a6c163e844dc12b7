import { textHash } from '../../base/text/text_hash.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import type { SourceReminder } from '../plan/reminder_source.ts';
import type { ReminderMarks } from './accepted_reminders.ts';
import type { RemindedItem } from './reminded_item.ts';

/** One ringing of an item, as it is sent. Times are milliseconds since 1970. */
export interface CloudReminderRow {
  readonly client_id: string;
  readonly item_type: RemindedItem['type'];
  readonly title: string;
  readonly desc: string;
  readonly location: string;
  readonly timezone: string;
  readonly trigger_time: number;
  readonly start_time: number | null;
  readonly all_day: boolean;
  /** What a press on the reminder opens. */
  readonly payload: string;
}

/** All ringings of one item. */
export interface ItemRows {
  readonly item: RemindedItem;
  readonly rows: readonly CloudReminderRow[];
}

const mostRows = 50;

/** By the ids of the items. */
export function rowsByItem(reminders: readonly SourceReminder[]): ReadonlyMap<string, ItemRows> {
  const items = new Map<string, ItemRows>();
  for (const { item, time, payload } of reminders) {
    if (!item) continue;
    const rows = withRow(items.get(item.clientId)?.rows ?? [], toRow(item, time, payload));
    items.set(item.clientId, { item, rows });
  }
  return items;
}

/** An anniversary and its milestone may ring at the same time. */
function withRow(rows: readonly CloudReminderRow[], row: CloudReminderRow): readonly CloudReminderRow[] {
  const twin = rows.find(other => other.trigger_time === row.trigger_time);
  if (!twin) return [...rows, row];
  if (twin.title === row.title) return rows;
  return rows.map(other => (other === twin ? { ...twin, title: `${twin.title} / ${row.title}` } : other));
}

function toRow(item: RemindedItem, time: number, payload: string): CloudReminderRow {
  return {
    client_id: item.clientId,
    item_type: item.type,
    title: item.title,
    desc: item.description,
    location: item.location,
    timezone: item.timezone || deviceTimeZone().name,
    trigger_time: time,
    start_time: item.start,
    all_day: item.allDay,
    payload,
  };
}

export function marksOf({ item, rows }: ItemRows): ReminderMarks {
  const { name } = deviceTimeZone();
  return Object.fromEntries(
    rows.map(row => [row.trigger_time, textHash(JSON.stringify([row, item.version, name]))]),
  );
}

/** Each part is for one request. What the service had of an item is replaced, so its rows stay together. */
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
