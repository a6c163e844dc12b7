import { codes } from '../sync/kinds.ts';
import { Fields } from '../web/fields.ts';
import { badForm, Refusal } from '../web/refusal.ts';
import { knownZone } from '../zone_time.ts';

/** What a mail says, and a push. */
export interface ReminderContent {
  readonly title: string;
  readonly place: string;
  /** Milliseconds since 1970; of whole days the midnight. Null: it names no time. */
  readonly start: number | null;
  readonly isAllDay: boolean;
  /** The clock of the device. */
  readonly zone: string;
  /** What a press on it opens in the app: a day of a series, a lesson. */
  readonly payload?: string;
}

/** One ringing of an item, as a device reports it. */
export interface ReportedReminder {
  /** What the device calls the item. */
  readonly clientId: string;
  readonly trigger: number;
  readonly kind: number;
  /** 0: the device does not know its row. */
  readonly source: number;
  /** The device holds all rows of the kind up to there. */
  readonly cursor: number;
  readonly content: ReminderContent;
}

/** An item has no more in a year than a device can plan. */
const mostRows = 1000;
const longestId = 500;
const longestText = 500;
const kinds: ReadonlyMap<string, number> = new Map([
  ['event', codes.event],
  ['todo', codes.todo],
  ['course', codes.course],
  ['cycle', codes.cycle],
]);

export function readReminders(fields: Fields): readonly ReportedReminder[] {
  const rows = fields.list('reminders');
  if (rows.length > mostRows) throw new Refusal(badForm);
  const zone = knownZone(fields.text('timezone'));
  return rows.map(row => readReminder(Fields.of(row), zone));
}

export function readClientIds(fields: Fields): readonly string[] {
  const ids = fields.list('client_ids');
  if (ids.length > mostRows) throw new Refusal(badForm);
  return ids.map(id => new Fields({ id }).text('id', longestId));
}

function readReminder(row: Fields, zone: string): ReportedReminder {
  const kind = kinds.get(row.text('item_type'));
  const clientId = row.text('client_id', longestId);
  if (kind === undefined || clientId === '') throw new Refusal(badForm);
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
      zone,
      payload: row.text('payload', longestId),
    },
  };
}
