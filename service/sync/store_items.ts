import type { Sql } from '../storage/sql.ts';
import { codes, type Kind } from './kinds.ts';
import { mergeItems, type Outcome, type Present } from './merge_items.ts';
import type { PushItem } from './push_item.ts';
import { linkOf } from './stored_data.ts';
import { oneOf, readRows, type StoredRow, writeRows } from './stored_row.ts';
import type { UserClocks } from './user_clocks.ts';

/** Tells what became of each item. All rows that are written have the same time. */
export async function storeItems(
  sql: Sql,
  userId: number,
  kind: Kind,
  items: readonly PushItem[],
  clocks: UserClocks,
): Promise<readonly Outcome[]> {
  const outcomes = mergeItems(kind, items, await findPresent(sql, userId, kind, items), clocks);
  const written = outcomes.flatMap(({ isWritten, row }) => (isWritten ? row : []));
  if (written.length > 0) await writeRows(sql, userId, written, clocks.advance(kind.code));
  const deleted = written.flatMap(({ id, is_delete }) => (is_delete ? String(id) : []));
  if (kind.code === codes.category && deleted.length > 0) await deleteEvents(sql, userId, deleted, clocks);
  return outcomes;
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
