import { hashOf } from '../accounts/sessions.ts';
import type { Sql } from '../storage/sql.ts';
import type { Call } from '../web/call.ts';
import type { Fields } from '../web/fields.ts';
import { badForm, invalid, Refusal } from '../web/refusal.ts';
import { parseEras, type SeenEra } from './eras.ts';
import { codes, type Kind, kindOf } from './kinds.ts';
import { parseObject, readItems } from './push_item.ts';
import { deleteEvents, findPresent } from './store_items.ts';
import { linkOf, storedData } from './stored_data.ts';
import { oneOf, readRows, type StoredRow, writeRows } from './stored_row.ts';
import type { UserClocks } from './user_clocks.ts';

// The database was replaced by an older copy, or by an empty one. Devices that have seen more bring it back: of each row
// the newest state holds that any of them has seen, whatever their order.

const rowsPerRead = 500;
const longestEras = 2_000;
/** In place of what a row holds, for one that is deleted. */
const deletedMark = 'deleted';

/** What the service lacks of the rows that a device holds, and which of them the device has seen deleted. */
export async function compare(sql: Sql, call: Call, clocks: UserClocks): Promise<object> {
  const { userId } = call.session;
  const { kind, latest, knowledge } = await readSeen(call, clocks);
  const held = readHeld(call.fields);
  clocks.noteSeen(kind.code, latest.clock);
  await moveBehind(sql, userId, kind, { from: knowledge.shared, to: latest.clock }, clocks);
  const lacking = new Set([...held].flatMap(([id, state]) => (state === '' ? [] : id)));
  const deleted: number[] = [];
  for (let last = 0; ; ) {
    const rows = await readRows(
      sql,
      userId,
      `id IN (SELECT id FROM rows WHERE user_id = ? AND kind = ? AND id > ? ORDER BY id LIMIT ${rowsPerRead})`,
      userId,
      kind.code,
      last,
    );
    const { isSeen, isNewer } = await relate(sql, userId, rows, knowledge);
    for (const row of rows) {
      const state = held.get(row.id);
      const isSame = state === '' || state === (row.is_delete ? deletedMark : hashOf(row.data));
      if (isSame || isNewer(row)) lacking.delete(row.id);
      // Of groups, devices do not hold all rows.
      if (state === undefined && !row.is_delete && !kind.members && isSeen(row)) deleted.push(row.id);
    }
    if (rows.length < rowsPerRead) break;
    last = Math.max(...rows.map(({ id }) => id));
  }
  return {
    lacking_id_list: [...lacking],
    deleted_id_list: deleted,
    // Of those before, the device has yet to see the rest.
    era: String(clocks.era),
  };
}

/** What the device has yet to see comes after all that it has seen: it goes on from its cursor. */
async function moveBehind(
  sql: Sql,
  userId: number,
  { code }: Kind,
  { from, to }: { readonly from: number; readonly to: number },
  clocks: UserClocks,
): Promise<void> {
  const condition = 'rows.user_id = ? AND rows.kind = ? AND rows.update_time > ? AND rows.update_time <= ?';
  const values = [userId, code, from, to];
  const [first] = await sql.run(`SELECT id FROM rows WHERE ${condition} LIMIT 1`, ...values);
  if (!first) return;
  const time = clocks.advance(code, false);
  await sql.run(
    `UPDATE returned_rows SET update_time = ? WHERE user_id = ? AND id IN
     (SELECT id FROM rows WHERE ${condition} AND rows.update_time = returned_rows.update_time)`,
    time,
    userId,
    ...values,
  );
  await sql.run(`UPDATE rows SET update_time = ? WHERE ${condition}`, time, ...values);
}

/** Devices have brought back some after that time. Whoever has seen them deleted can tell only now. */
export async function hasReturned(sql: Sql, userId: number, { code }: Kind, time: number): Promise<boolean> {
  const [row] = await sql.run(
    `SELECT rows.id FROM returned_rows
     JOIN rows ON rows.user_id = returned_rows.user_id AND rows.id = returned_rows.id
     WHERE returned_rows.user_id = ? AND returned_rows.update_time > ? AND rows.kind = ? LIMIT 1`,
    userId,
    time,
    code,
  );
  return row !== undefined;
}

/** Rows as the device has last seen them, also deleted ones. They never take the place of newer ones. */
export async function takeBack(sql: Sql, call: Call, clocks: UserClocks): Promise<object> {
  const { userId } = call.session;
  const { kind, latest, knowledge } = await readSeen(call, clocks);
  const items = readItems(call.fields.list('data'));
  const { byId, calendars } = await findPresent(sql, userId, kind, items);
  const isOdd = items.some(({ id }) => id === 0 || (byId.get(id)?.kind ?? kind.code) !== kind.code);
  if (isOdd) throw new Refusal(badForm);
  const { isSeen, isNewer } = await relate(sql, userId, [...byId.values()], knowledge);
  const rows = items.flatMap((item): readonly StoredRow[] => {
    const row = byId.get(item.id) ?? null;
    // Without a text, all that is known of it is that it is gone.
    if (row && (item.data === '' ? !isSeen(row) : isNewer(row))) return [];
    clocks.noteRowId(item.id);
    // A deletion may say nothing of what it was.
    const data = storedData(kind, item, item.data === '' ? row : null, calendars);
    const returned = {
      id: item.id,
      kind: kind.code,
      client_id: item.clientId || (row?.client_id ?? ''),
      user_data: item.userData || (row?.user_data ?? ''),
      data,
      is_delete: item.isDeleted ? 1 : 0,
      update_time: 0,
      // Others may have changed it since it was made.
      created_hash: row?.created_hash ?? (kind.isNumbered ? hashOf(item.data) : null),
      link: linkOf(kind, parseObject(data)),
    };
    const isSame = row && row.data === data && row.is_delete === returned.is_delete;
    return isSame ? [] : [returned];
  });
  const { returned, remade } = joinRemade(rows, await findNamesakes(sql, userId, kind, rows));
  const ids = items.map(({ id }) => remade.get(id)?.id ?? id);
  if (rows.length === 0) return { synced_id_list: ids };
  const time = clocks.advance(kind.code);
  await writeRows(sql, userId, [...returned, ...new Set(remade.values())], time);
  await noteReturned(sql, userId, returned, { era: latest.era, time, clockOf: knowledge.clockOf });
  const gone = rows.flatMap(({ id, is_delete }) => (is_delete ? String(id) : []));
  if (kind.code === codes.category && gone.length > 0) await deleteEvents(sql, userId, gone, clocks);
  return { synced_id_list: ids };
}

/** Of kinds whose rows are known by their names on all devices. */
async function findNamesakes(
  sql: Sql,
  userId: number,
  { code, isNumbered }: Kind,
  rows: readonly StoredRow[],
): Promise<readonly StoredRow[]> {
  const names = rows.flatMap(row => (row.is_delete ? [] : row.client_id));
  if (isNumbered || names.length === 0) return [];
  const condition = `kind = ? AND is_delete = 0 AND ${oneOf('client_id', names)}`;
  return readRows(sql, userId, condition, code, ...names);
}

/**
 * Whoever made something shortly before the database was replaced, and got no answer, has made it anew since. That row takes
 * in what others have made of the first one. By the ids of those.
 */
function joinRemade(rows: readonly StoredRow[], namesakes: readonly StoredRow[]) {
  const remade = new Map<number, StoredRow>();
  for (const { id, client_id, is_delete, data, link } of rows) {
    const other = namesakes.find(row => row.client_id === client_id && row.id !== id);
    if (!other || is_delete) continue;
    const known = [...remade.values()].find(row => row.id === other.id);
    const isUntouched = other.created_hash === hashOf(other.data);
    remade.set(id, known ?? (isUntouched ? { ...other, data, link } : other));
  }
  return { returned: rows.filter(({ id }) => !remade.has(id)), remade };
}

async function readSeen({ query, fields }: Call, clocks: UserClocks) {
  const kind = kindOf(query.integer('data_type'));
  const seen = parseEras(query.text('era', longestEras), query.integer('last_server_time'));
  const isRight = seen.every(({ era, clock }) => Number.isSafeInteger(era) && Number.isSafeInteger(clock));
  const [latest] = seen;
  if (!isRight || !latest) throw new Refusal(invalid);
  // What the device has written since, without having seen all that others had.
  const written = fields.has('written') ? readNumbers(fields.part('written')) : new Map<number, number>();
  const shared = await clocks.sharedWith(kind.code, seen);
  return {
    kind,
    latest,
    knowledge: { seen, shared, clockOf: (id: number) => written.get(id) ?? latest.clock },
  };
}

function readNumbers({ values }: Fields): ReadonlyMap<number, number> {
  const entries = Object.entries(values).map(([id, clock]) => [Number(id), Number(clock)] as const);
  if (!entries.flat().every(Number.isSafeInteger)) throw new Refusal(badForm);
  return new Map(entries);
}

/** By id, the hash of what the device holds; empty for what is to stay as it is. */
function readHeld(fields: Fields): ReadonlyMap<number, string> {
  const entries = Object.entries(fields.part('held').values).map(
    ([id, state]) => [Number(id), state] as const,
  );
  const isRight = entries.every(
    ([id, state]) => Number.isSafeInteger(id) && id > 0 && typeof state === 'string',
  );
  if (!isRight) throw new Refusal(badForm);
  return new Map(entries as readonly (readonly [number, string])[]);
}

interface Knowledge {
  /** The latest first. */
  readonly seen: readonly SeenEra[];
  readonly shared: number;
  /** How new its version of a row is, in the latest era. */
  clockOf(id: number): number;
}

/** What a device knows of these rows. */
async function relate(
  sql: Sql,
  userId: number,
  rows: readonly StoredRow[],
  { seen, shared, clockOf }: Knowledge,
): Promise<{ isSeen(row: StoredRow): boolean; isNewer(row: StoredRow): boolean }> {
  const ids = rows.flatMap(({ id, update_time }) => (update_time > shared ? id : []));
  const returned = await sql.run<SeenEra & { id: number; update_time: number }>(
    `SELECT id, update_time, era, clock FROM returned_rows WHERE user_id = ? AND ${oneOf('id', [0, ...ids])}`,
    userId,
    0,
    ...ids,
  );
  const marks = new Map(returned.map(mark => [mark.id, mark]));
  const markOf = ({ id, update_time }: StoredRow) => {
    const mark = marks.get(id);
    // What was changed since it came back is newer.
    return mark?.update_time === update_time ? mark : null;
  };
  const isSeen = (row: StoredRow) => {
    const mark = markOf(row);
    const hasSeen = ({ era, clock }: SeenEra) => era === mark?.era && mark.clock < clock;
    return row.update_time <= shared || seen.some(hasSeen);
  };
  const isNewer = (row: StoredRow) => {
    const mark = markOf(row);
    const era = seen[0]?.era ?? 0;
    const clock = clockOf(row.id);
    const isOlder = mark && (mark.era < era || (mark.era === era && mark.clock < clock));
    return !isSeen(row) && !isOlder;
  };
  return { isSeen, isNewer };
}

async function noteReturned(
  sql: Sql,
  userId: number,
  rows: readonly StoredRow[],
  { era, time, clockOf }: Pick<SeenEra, 'era'> & Pick<Knowledge, 'clockOf'> & { readonly time: number },
): Promise<void> {
  if (rows.length === 0) return;
  await sql.run(
    `INSERT INTO returned_rows (user_id, id, update_time, era, clock) VALUES ${rows.map(() => '(?, ?, ?, ?, ?)')}
     ON CONFLICT (user_id, id) DO UPDATE
     SET update_time = excluded.update_time, era = excluded.era, clock = excluded.clock`,
    ...rows.flatMap(({ id }) => [userId, id, time, era, clockOf(id)]),
  );
}
