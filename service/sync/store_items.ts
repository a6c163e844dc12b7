import { hashOf } from '../accounts/sessions.ts';
import type { Sql } from '../storage/sql.ts';
import { badForm, Refusal } from '../web/refusal.ts';
import { codes, type Kind } from './kinds.ts';
import { mergeItems, type Outcome, type Present } from './merge_items.ts';
import { type PushItem, parseObject } from './push_item.ts';
import { inNoCalendar, linkOf } from './stored_data.ts';
import { oneOf, readRows, type StoredRow, sizeOfRow, writeRows } from './stored_row.ts';
import type { UserClocks } from './user_clocks.ts';

const bytesAtOnce = 20_000_000;
const rowsPerWrite = 500;
const mostAlike = 100_000_000;

type StoredSize = Pick<StoredRow, 'id' | 'update_time'> & { readonly size: number };

/** Stores items, and tells what became of each. */
export async function storeItems(
  sql: Sql,
  userId: number,
  kind: Kind,
  items: readonly PushItem[],
  clocks: UserClocks,
): Promise<readonly Outcome[]> {
  const outcomes = new Map<PushItem, Outcome>();
  /** Ids of rows that stand for an item already: none stands for two. */
  const taken = new Set(items.map(({ id }) => id));
  for (const part of await inParts(sql, userId, items)) {
    const stored = await storePart(sql, userId, kind, { items: part, taken }, clocks);
    for (const outcome of stored) outcomes.set(outcome.item, outcome);
  }
  return items.flatMap(item => outcomes.get(item) ?? []);
}

/** Divides items into parts that can be held at once. New items stay together: each may be one of the same rows. */
export async function inParts(
  sql: Sql,
  userId: number,
  items: readonly PushItem[],
): Promise<readonly (readonly PushItem[])[]> {
  const [added, known] = [items.filter(({ id }) => id === 0), items.filter(({ id }) => id > 0)];
  const first = added.length > 0 ? [added] : [];
  if (known.length < 2) return known.length > 0 ? [...first, known] : first;
  const ids = known.map(({ id }) => id);
  const rows = await sql.run<{ id: number; size: number }>(
    `SELECT id, ${sizeOfRow} AS size FROM rows WHERE user_id = ? AND ${oneOf('id', ids)}`,
    userId,
    ...ids,
  );
  const sizes = new Map(rows.map(({ id, size }) => [id, size]));
  return [...first, ...splitBySize(known, ({ id }) => sizes.get(id) ?? 0)];
}

/** Divides rows into parts, as only some of many large ones can be held at a time. */
function splitBySize<T>(rows: readonly T[], sizeOf: (row: T) => number): readonly (readonly T[])[] {
  const parts: T[][] = [];
  let bytes = 0;
  for (const row of rows) {
    const part = parts.at(-1);
    const size = sizeOf(row);
    const isFull = !part || part.length === rowsPerWrite || (bytes > 0 && bytes + size > bytesAtOnce);
    bytes = isFull ? size : bytes + size;
    if (isFull) parts.push([row]);
    else part.push(row);
  }
  return parts;
}

/** Stores some of the items. All rows that are written have the same time. */
async function storePart(
  sql: Sql,
  userId: number,
  kind: Kind,
  { items, taken }: { readonly items: readonly PushItem[]; readonly taken: Set<number> },
  clocks: UserClocks,
): Promise<readonly Outcome[]> {
  const present = await findPresent(sql, userId, kind, items);
  const outcomes = mergeItems(kind, items, { ...present, taken }, clocks);
  const written = outcomes.flatMap(({ isWritten, row }) => (isWritten ? row : []));
  if (written.length > 0) await replaceRows(sql, userId, kind, written, clocks);
  if (kind.code !== codes.category) return outcomes;
  const deleted = outcomes.filter(({ isWritten, row }) => isWritten && row.is_delete);
  const hasMoved = await emptyCalendars(sql, userId, deleted, clocks);
  return hasMoved ? outcomes.map(outcome => ({ ...outcome, isAsSent: false })) : outcomes;
}

/** Writes rows, and gives their time. */
export async function replaceRows(
  sql: Sql,
  userId: number,
  { code }: Kind,
  rows: readonly StoredRow[],
  clocks: UserClocks,
): Promise<number> {
  const ids = rows.map(({ id }) => id);
  await clocks.keepFormer(code, ids);
  const time = clocks.advance(code);
  await writeRows(sql, userId, rows, time);
  return time;
}

/**
 * Deletes what is in a deleted calendar. What others have put there before they heard of that stays, without a
 * calendar, which means the default one: whoever has deleted the calendar has never seen it. Gives whether there was
 * any.
 */
export async function emptyCalendars(
  sql: Sql,
  userId: number,
  deleted: readonly Pick<Outcome, 'item' | 'row'>[],
  clocks: UserClocks,
): Promise<boolean> {
  const unseen: StoredSize[] = [];
  const seen: StoredSize[] = [];
  for (const { item, row } of deleted) {
    const events = await sql.run<StoredSize>(
      `SELECT id, update_time, ${sizeOfRow} AS size FROM rows
       WHERE user_id = ? AND kind = ? AND is_delete = 0 AND link = ?`,
      userId,
      codes.event,
      String(row.id),
    );
    // Earlier versions of the app do not tell what was in the calendar.
    const isSeen = ({ id, update_time }: StoredSize) =>
      item.deletedParts ? item.deletedParts.has(String(id)) : clocks.hasSeen(codes.event, update_time);
    for (const event of events) (isSeen(event) ? seen : unseen).push(event);
  }
  const change = async (
    events: readonly StoredSize[],
    isKnown: boolean,
    changed: (row: StoredRow) => StoredRow,
  ) => {
    if (events.length === 0) return;
    const time = clocks.advance(codes.event, isKnown);
    for (const part of splitBySize(events, ({ size }) => size)) {
      const ids = part.map(({ id }) => id);
      const rows = await readRows(sql, userId, oneOf('id', ids), ...ids);
      await clocks.keepFormer(codes.event, ids);
      await writeRows(sql, userId, rows.map(changed), time);
    }
  };
  await change(unseen, false, row => ({ ...row, data: inNoCalendar(parseObject(row.data)), link: null }));
  await change(seen, true, row => ({ ...row, is_delete: 1 }));
  return unseen.length > 0;
}

export async function findPresent(
  sql: Sql,
  userId: number,
  kind: Kind,
  items: readonly PushItem[],
): Promise<Present> {
  const find = async (column: keyof StoredRow, values: readonly (string | number)[], code?: number) => {
    if (values.length === 0) return [];
    const ofKind = code === undefined ? '' : ' AND kind = ?';
    return readRows(sql, userId, oneOf(column, values) + ofKind, ...values, ...(code ? [code] : []));
  };
  const links = items.flatMap(({ fields }) => linkOf(kind, fields) ?? []);
  const names = items.flatMap(({ id, clientId }) => (id === 0 ? clientId : []));
  const known = await find(
    'id',
    items.flatMap(({ id }) => id || []),
  );
  const alike = async (condition: string, values: readonly string[]) => {
    if (values.length === 0) return [];
    const wanted = `kind = ? AND ${condition}`;
    const [found] = await sql.run<{ size: number | null }>(
      `SELECT SUM(${sizeOfRow}) AS size FROM rows WHERE user_id = ? AND ${wanted}`,
      ...[userId, kind.code, ...values],
    );
    // No device gives one name to so many large rows.
    if ((found?.size ?? 0) > mostAlike) throw new Refusal(badForm);
    return readRows(sql, userId, wanted, kind.code, ...values);
  };
  // Where devices number their rows, only the same text under the same number is a repeat.
  const hashes = kind.isNumbered ? items.flatMap(({ id, data }) => (id === 0 ? hashOf(data) : [])) : [];
  const isRepeat = hashes.length > 0 ? ` AND ${oneOf('created_hash', hashes)}` : '';
  const named = await alike(
    oneOf('client_id', names) + isRepeat,
    names.length > 0 ? [...names, ...hashes] : [],
  );
  const linked = kind.code === codes.record ? await alike(oneOf('link', links), links) : [];
  const calendars = kind.code === codes.event ? await find('id', links.map(Number), codes.category) : [];
  return {
    byId: new Map(known.map(row => [row.id, row])),
    alike: [...named, ...linked],
    calendars: new Set(calendars.flatMap(({ id, is_delete }) => (is_delete ? [] : String(id)))),
  };
}
