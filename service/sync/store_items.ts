import type { Sql } from '../storage/sql.ts';
import { codes, type Kind } from './kinds.ts';
import { mergeItems, type Outcome, type Present } from './merge_items.ts';
import { type PushItem, parseObject } from './push_item.ts';
import { inNoCalendar, linkOf } from './stored_data.ts';
import { oneOf, readRows, type StoredRow, writeRows } from './stored_row.ts';
import type { UserClocks } from './user_clocks.ts';

const bytesAtOnce = 20_000_000;
const rowsPerWrite = 500;

/** Tells what became of each item. */
export async function storeItems(
  sql: Sql,
  userId: number,
  kind: Kind,
  items: readonly PushItem[],
  clocks: UserClocks,
): Promise<readonly Outcome[]> {
  const outcomes: Outcome[] = [];
  for (const part of await inParts(sql, userId, items)) {
    outcomes.push(...(await storePart(sql, userId, kind, part, clocks)));
  }
  return outcomes;
}

/** Of many large rows, only some are held at a time. New items stay with all others: each may be one of their rows. */
async function inParts(
  sql: Sql,
  userId: number,
  items: readonly PushItem[],
): Promise<readonly (readonly PushItem[])[]> {
  const ids = items.map(({ id }) => id);
  if (items.length < 2 || ids.includes(0)) return [items];
  const rows = await sql.run<{ id: number; size: number }>(
    `SELECT id, octet_length(data) AS size FROM rows WHERE user_id = ? AND ${oneOf('id', ids)}`,
    userId,
    ...ids,
  );
  const sizes = new Map(rows.map(({ id, size }) => [id, size]));
  const parts: PushItem[][] = [[]];
  let bytes = 0;
  for (const item of items) {
    const size = sizes.get(item.id) ?? 0;
    if (bytes > 0 && bytes + size > bytesAtOnce) {
      parts.push([]);
      bytes = 0;
    }
    parts.at(-1)?.push(item);
    bytes += size;
  }
  return parts;
}

/** All rows that are written have the same time. */
async function storePart(
  sql: Sql,
  userId: number,
  kind: Kind,
  items: readonly PushItem[],
  clocks: UserClocks,
): Promise<readonly Outcome[]> {
  const outcomes = mergeItems(kind, items, await findPresent(sql, userId, kind, items), clocks);
  const written = outcomes.flatMap(({ isWritten, row }) => (isWritten ? row : []));
  if (written.length > 0) await writeRows(sql, userId, written, clocks.advance(kind.code));
  if (kind.code !== codes.category) return outcomes;
  const deleted = outcomes.filter(({ isWritten, row }) => isWritten && row.is_delete);
  const hasMoved = await moveUnseenEvents(sql, userId, deleted, clocks);
  const calendars = deleted.map(({ row }) => String(row.id));
  if (calendars.length > 0) await deleteEvents(sql, userId, calendars, clocks);
  return hasMoved ? outcomes.map(outcome => ({ ...outcome, isAsSent: false })) : outcomes;
}

/**
 * What others have put into a calendar before they heard of its deletion stays: whoever has deleted it has never seen that.
 * Without a calendar it lies in the default one. Gives whether there was any.
 */
async function moveUnseenEvents(
  sql: Sql,
  userId: number,
  deleted: readonly Outcome[],
  clocks: UserClocks,
): Promise<boolean> {
  const unseen: number[] = [];
  for (const { item, row } of deleted) {
    const events = await sql.run<Pick<StoredRow, 'id' | 'update_time'>>(
      'SELECT id, update_time FROM rows WHERE user_id = ? AND kind = ? AND is_delete = 0 AND link = ?',
      userId,
      codes.event,
      String(row.id),
    );
    // Earlier versions of the app do not tell what was in it.
    const isSeen = ({ id, update_time }: (typeof events)[number]) =>
      item.deletedParts ? item.deletedParts.has(String(id)) : clocks.hasSeen(codes.event, update_time);
    unseen.push(...events.filter(event => !isSeen(event)).map(({ id }) => id));
  }
  if (unseen.length === 0) return false;
  const time = clocks.advance(codes.event, false);
  for (let first = 0; first < unseen.length; first += rowsPerWrite) {
    const ids = unseen.slice(first, first + rowsPerWrite);
    const rows = await readRows(sql, userId, oneOf('id', ids), ...ids);
    const moved = rows.map(row => ({ ...row, data: inNoCalendar(parseObject(row.data)), link: null }));
    await writeRows(sql, userId, moved, time);
  }
  return true;
}

/** They go with their calendars. */
export async function deleteEvents(
  sql: Sql,
  userId: number,
  calendars: readonly string[],
  clocks: UserClocks,
): Promise<void> {
  const condition = `user_id = ? AND kind = ? AND is_delete = 0 AND ${oneOf('link', calendars)}`;
  const values = [userId, codes.event, ...calendars];
  const [first] = await sql.run(`SELECT id FROM rows WHERE ${condition} LIMIT 1`, ...values);
  if (!first) return;
  await sql.run(
    `UPDATE rows SET is_delete = 1, update_time = ? WHERE ${condition}`,
    clocks.advance(codes.event),
    ...values,
  );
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
  const named = await find('client_id', names, kind.code);
  const linked = kind.code === codes.record ? await find('link', links, kind.code) : [];
  const calendars = kind.code === codes.event ? await find('id', links.map(Number), codes.category) : [];
  return {
    byId: new Map(known.map(row => [row.id, row])),
    alike: [...named, ...linked],
    calendars: new Set(calendars.flatMap(({ id, is_delete }) => (is_delete ? [] : String(id)))),
  };
}
