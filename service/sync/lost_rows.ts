import { setImmediate as nextTurn } from 'node:timers/promises';
import { isJsonObject, type JsonObject } from '../../src/base/text/json_object.ts';
import { hashOf } from '../accounts/sessions.ts';
import type { Sql, SqlValue } from '../storage/sql.ts';
import type { Call } from '../web/call.ts';
import type { Fields } from '../web/fields.ts';
import { badForm, invalid, Refusal } from '../web/refusal.ts';
import { longestEras, parseEras, type SeenEra } from './eras.ts';
import { codes, type Kind, kindOf } from './kinds.ts';
import { readInPages } from './long_list.ts';
import type { Present } from './merge_items.ts';
import { type PushItem, parseObject, readItems } from './push_item.ts';
import { emptyCalendars, findPresent, inParts, replaceRows } from './store_items.ts';
import { linkOf, storedData } from './stored_data.ts';
import { oneOf, readRows, type StoredRow } from './stored_row.ts';
import type { UserClocks } from './user_clocks.ts';

// All this is for a database that was replaced by an older copy, or by an empty one. Devices that have seen more bring
// it back: of each row the newest state holds that any of them has seen, whatever their order. What others have changed
// here since is merged with that, on the device that has it.

/** Stands in place of a hash for a row that is deleted. */
const deletedMark = 'deleted';
/** How much text an answer may hold. */
const mostBytes = 1_000_000;

type InTurn = <T>(work: (sql: Sql, clocks: UserClocks) => Promise<T>) => Promise<T>;

/** Tells which rows of a device the service lacks, and which rows here the device has seen deleted. */
export async function compare(database: Sql, call: Call, inTurn: InTurn): Promise<object> {
  const { userId } = call.session;
  const held = readHeld(call.fields);
  const { kind, knowledge, era } = await inTurn(async (sql, clocks) => {
    const seen = await readSeen(call, clocks);
    const { shared, latest } = seen.knowledge;
    clocks.noteSeen(seen.kind.code, latest.clock);
    const condition = 'kind = ? AND update_time > ? AND update_time <= ?';
    await moveBehind(sql, userId, seen.kind, condition, [seen.kind.code, shared, latest.clock], clocks);
    return { ...seen, era: clocks.era };
  });
  const lacking = new Set([...held].flatMap(([id, state]) => (state === '' ? [] : id)));
  const deleted: number[] = [];
  const wanted = { userId, condition: 'kind = ?', values: [kind.code], start: [0, 0] } as const;
  // Others go on meanwhile: what they change now is found when the device sends its own.
  for await (const rows of readInPages(database, wanted)) {
    await nextTurn();
    const relationOf = await relate(database, userId, rows, knowledge);
    for (const row of rows) {
      const state = held.get(row.id);
      const { isKnown, isOlder, isPassed, common } = relationOf(row);
      const isSame = state === '' || state === (row.is_delete ? deletedMark : hashOf(row.data));
      const isUntouched = async () =>
        common !== null && state === hashOf((await readFormer(database, userId, common)) ?? '');
      if (state !== undefined && (isSame || !(isOlder || isPassed || common) || (await isUntouched()))) {
        lacking.delete(row.id);
      }
      // A group that the device does not hold need not be deleted there: it never holds all rows of groups.
      if (state === undefined && !row.is_delete && !kind.members && isKnown) deleted.push(row.id);
    }
  }
  return {
    lacking_id_list: [...lacking],
    deleted_id_list: deleted,
    // Only the present era: of earlier ones, the device has yet to see the rest.
    era: String(era),
  };
}

/**
 * Gives rows a new time. The device goes on from its cursor, so what it has yet to see must come after all that it has
 * seen.
 */
async function moveBehind(
  sql: Sql,
  userId: number,
  { code }: Kind,
  wanted: string,
  values: readonly SqlValue[],
  clocks: UserClocks,
): Promise<void> {
  const condition = `user_id = ? AND ${wanted}`;
  const [first] = await sql.run(`SELECT id FROM rows WHERE ${condition} LIMIT 1`, userId, ...values);
  if (!first) return;
  const time = clocks.advance(code, false);
  // Whoever has seen these rows before knows them by their former time.
  await sql.run(
    `INSERT INTO returned_rows (user_id, id, update_time, era, clock)
     SELECT user_id, id, ?, 0, update_time FROM rows WHERE ${condition}
     ON CONFLICT (user_id, id) DO UPDATE SET update_time = excluded.update_time,
       era = CASE returned_rows.update_time WHEN excluded.clock THEN returned_rows.era ELSE 0 END,
       clock = CASE returned_rows.update_time WHEN excluded.clock THEN returned_rows.clock ELSE excluded.clock END`,
    ...[time, userId, ...values],
  );
  await sql.run(`UPDATE rows SET update_time = ? WHERE ${condition}`, time, userId, ...values);
}

/** Whether devices have brought back rows after that time. Whoever has seen them deleted can tell only now. */
export async function hasReturned(sql: Sql, userId: number, { code }: Kind, time: number): Promise<boolean> {
  const [row] = await sql.run(
    `SELECT rows.id FROM returned_rows
     JOIN rows ON rows.user_id = returned_rows.user_id AND rows.id = returned_rows.id
     WHERE returned_rows.user_id = ? AND returned_rows.update_time > ? AND era > 0 AND rows.kind = ? LIMIT 1`,
    userId,
    time,
    code,
  );
  return row !== undefined;
}

/**
 * Takes rows as the device has last seen them, also deleted ones. Those that others have changed since stay as they
 * are: the device gets them with the text that both began with, and sends what it makes of them like any other change.
 * Once it has noted that, it says so.
 */
export async function takeBack(sql: Sql, call: Call, clocks: UserClocks): Promise<object> {
  const { userId } = call.session;
  const { kind, knowledge } = await readSeen(call, clocks);
  const items = readItems(call.fields.list('data'));
  if (items.some(({ id }) => id === 0)) throw new Refusal(badForm);
  const merging = call.fields.text('merging');
  const ids = new Map<number, number>();
  const changed: object[] = [];
  let bytes = 0;
  for (const part of await inParts(sql, userId, items)) {
    const present = await findPresent(sql, userId, kind, part);
    const relationOf = await relate(sql, userId, [...present.byId.values()], knowledge);
    const older: PushItem[] = [];
    const passed: number[] = [];
    const merged: StoredRow[] = [];
    for (const item of part) {
      const row = present.byId.get(item.id);
      if (row && row.kind !== kind.code) throw new Refusal(badForm);
      const { isSeen, isKnown, isOlder, isPassed, common } = row ? relationOf(row) : seenBefore;
      // An item without a text only says that the row is gone.
      const isDeletion = item.data === '';
      if (isDeletion && !isKnown) continue;
      if (isPassed) passed.push(item.id);
      else if (isDeletion ? isSeen : isOlder) older.push(item);
      else if (common && merging === 'done') await keepMerged(sql, userId, item, knowledge, clocks);
      else if (row && common && merging === 'begin') {
        // The device asks again for rows whose texts have no room here.
        const data = bytes < mostBytes ? await readFormer(sql, userId, common) : null;
        const present = data === null || row.is_delete ? '' : row.data;
        bytes += (data?.length ?? 0) + present.length;
        changed.push({ id: row.id, client_id: row.client_id, data, present });
      } else if (row && common && !row.is_delete && !item.isDeleted) {
        // Earlier versions of the app leave the merging to the service, which knows nothing of what belongs together.
        const former = parseObject((await readFormer(sql, userId, common)) || '{}');
        const data = JSON.stringify(withChanges(item.fields, former, parseObject(row.data)));
        merged.push({ ...row, data, link: linkOf(kind, parseObject(data)) });
        await keepMerged(sql, userId, item, knowledge, clocks);
      }
    }
    if (passed.length > 0) await moveBehind(sql, userId, kind, oneOf('id', passed), passed, clocks);
    if (merged.length > 0) await replaceRows(sql, userId, kind, merged, clocks);
    for (const [id, other] of await bringBack(sql, userId, kind, { older, present, knowledge }, clocks)) {
      ids.set(id, other);
    }
  }
  return { synced_id_list: items.map(({ id }) => ids.get(id) ?? id), changed_list: changed };
}

/** Does to `version` what has made `after` of `before`. */
function withChanges(version: JsonObject, before: JsonObject, after: JsonObject): JsonObject {
  const changed: Record<string, unknown> = { ...version };
  for (const name of new Set([before, after].flatMap(Object.keys))) {
    const [was, is, other] = [before[name], after[name], version[name]];
    if (JSON.stringify(was) === JSON.stringify(is)) continue;
    const areObjects = [was, is, other].every(value => isJsonObject(value));
    changed[name] = areObjects ? withChanges(other as JsonObject, was as JsonObject, is as JsonObject) : is;
  }
  return changed;
}

interface Returned {
  readonly older: readonly PushItem[];
  readonly present: Present;
  readonly knowledge: Knowledge;
}

/** Stores rows of which the device has something newer. Gives the ids that they have now, where those are others. */
async function bringBack(
  sql: Sql,
  userId: number,
  kind: Kind,
  { older, present: { byId, calendars }, knowledge }: Returned,
  clocks: UserClocks,
): Promise<ReadonlyMap<number, number>> {
  const changes = older.flatMap(item => {
    const row = byId.get(item.id) ?? null;
    clocks.noteRowId(item.id);
    // A deletion may say nothing of what the row was.
    const data = storedData(kind, item, item.data === '' ? row : null, calendars);
    const returned: StoredRow = {
      id: item.id,
      kind: kind.code,
      client_id: item.clientId || (row?.client_id ?? ''),
      user_data: item.userData || (row?.user_data ?? ''),
      data,
      is_delete: item.isDeleted ? 1 : 0,
      update_time: 0,
      // Others may have changed the row since it was made, so the text that it began with is not known.
      created_hash: row?.created_hash ?? (kind.isNumbered ? hashOf(item.data) : null),
      link: linkOf(kind, parseObject(data)),
    };
    const isSame = row && row.data === data && row.is_delete === returned.is_delete;
    return isSame ? [] : [{ item, row: returned }];
  });
  const rows = changes.map(({ row }) => row);
  const { returned, remade } = joinRemade(rows, await findNamesakes(sql, userId, kind, rows));
  if (rows.length > 0) {
    const time = await replaceRows(sql, userId, kind, [...returned, ...new Set(remade.values())], clocks);
    await noteReturned(sql, userId, returned, time, knowledge);
  }
  if (kind.code === codes.category) {
    const deleted = changes.filter(({ row }) => row.is_delete);
    await emptyCalendars(sql, userId, deleted, clocks);
  }
  return new Map([...remade].map(([id, row]) => [id, row.id]));
}

/** Finds rows with the same names, for kinds whose rows are known by their names on all devices. */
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
 * Finds rows that were made twice: whoever made one shortly before the database was replaced, and got no answer, has
 * made it anew since. The new row takes in what others have made of the first one. `remade` has the new rows by the ids
 * of the first ones.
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
  const [latest] = seen;
  if (!latest) throw new Refusal(invalid);
  // Clocks of rows that the device has written since, without having seen all that others had.
  const written = fields.has('written') ? readNumbers(fields.part('written')) : new Map<number, number>();
  const shared = await clocks.sharedWith(kind.code, seen);
  const most = await clocks.sharedWith(kind.code, [{ ...latest, clock: Number.POSITIVE_INFINITY }, ...seen]);
  const clockOf = (id: number) => written.get(id) ?? latest.clock;
  const sharedOf = (id: number) => Math.max(shared, Math.min(written.get(id) ?? 0, most));
  const returned = (await clocks.readReturned(kind.code)).find(({ era }) => era === latest.era);
  const isReturned = (id: number) => returned !== undefined && clockOf(id) <= returned.clock;
  return { kind, knowledge: { seen, latest, shared, sharedOf, clockOf, isReturned } };
}

function readNumbers({ values }: Fields): ReadonlyMap<number, number> {
  const entries = Object.entries(values).map(([id, clock]) => [Number(id), Number(clock)] as const);
  if (!entries.flat().every(Number.isSafeInteger)) throw new Refusal(badForm);
  return new Map(entries);
}

/** Reads the hash of each row that the device holds, by id; empty for what is to stay as it is. */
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
  /** The eras that it has seen, the latest first. */
  readonly seen: readonly SeenEra[];
  readonly latest: SeenEra;
  /** The clock up to which it has seen the rows that are here. */
  readonly shared: number;
  /** The same for one row, which it may have written since. */
  sharedOf(id: number): number;
  /** How new its version of a row is, in the latest era. */
  clockOf(id: number): number;
  /** Whether somebody who had seen as much and perhaps more has brought back all of that. */
  isReturned(id: number): boolean;
}

/** The present state of a row, or one that this was made of. */
interface RowState extends SeenEra {
  readonly id: number;
  /** The `update_time` of the row as long as that is its state. 0 for a former one, whose text is kept. */
  readonly update_time: number;
}

interface Relation {
  /** Whether the device has seen what is here, and perhaps more. */
  readonly isSeen: boolean;
  /** Whether it has seen the row in some state. */
  readonly isKnown: boolean;
  /** Whether what the device has is newer, though it may never have seen this. */
  readonly isOlder: boolean;
  /** Whether what is here is newer, though the device's cursor has passed it. */
  readonly isPassed: boolean;
  /** The state from which both versions come, where others have changed the row since. */
  readonly common: RowState | null;
}

const seenBefore: Relation = { isSeen: true, isKnown: true, isOlder: true, isPassed: false, common: null };
const part: Relation = { isSeen: false, isKnown: false, isOlder: false, isPassed: false, common: null };
const passed: Relation = { ...part, isKnown: true, isPassed: true };

/** Finds out what a device knows of these rows. `part` says that all it has seen of a row is part of what is here. */
async function relate(
  sql: Sql,
  userId: number,
  rows: readonly Pick<StoredRow, 'id' | 'update_time'>[],
  { seen, latest, sharedOf, clockOf, isReturned }: Knowledge,
): Promise<(row: Pick<StoredRow, 'id' | 'update_time'>) => Relation> {
  const ids = rows.flatMap(({ id, update_time }) => (update_time > sharedOf(id) ? id : []));
  const condition = `user_id = ? AND ${oneOf('id', [0, ...ids])}`;
  const values = [userId, 0, ...ids];
  const found = await sql.run<RowState>(
    `SELECT id, era, clock, update_time FROM returned_rows WHERE ${condition}
     UNION ALL SELECT id, era, clock, 0 FROM former_rows WHERE ${condition} ORDER BY era DESC, clock DESC`,
    ...values,
    ...values,
  );
  const states = new Map<number, RowState[]>();
  for (const state of found) states.set(state.id, [...(states.get(state.id) ?? []), state]);
  return ({ id, update_time }) => {
    if (isReturned(id)) return update_time <= sharedOf(id) ? passed : part;
    if (update_time <= sharedOf(id)) return seenBefore;
    const own = states.get(id) ?? [];
    const sights = [{ era: latest.era, clock: clockOf(id) }, ...seen];
    const hasSeen = ({ era, clock }: SeenEra) =>
      era === 0 ? clock <= sharedOf(id) : sights.some(one => one.era === era && clock <= one.clock);
    const isPart = own.some(({ era, clock }) => era === latest.era && clock >= clockOf(id));
    if (isPart) return part;
    const present = own.find(state => state.update_time === update_time);
    if (present && hasSeen(present)) return seenBefore;
    // A state of a lost era is older than the next era, also where only others had seen it.
    const isBefore = ({ era }: SeenEra) => era > 0 && era < latest.era;
    const former = own.filter(state => state.update_time === 0);
    const known = former.find(hasSeen);
    const common = known ?? former.find(isBefore) ?? null;
    const isOlder = !common && present !== undefined && isBefore(present);
    return { ...part, isKnown: known !== undefined, isOlder, common };
  };
}

async function readFormer(sql: Sql, userId: number, { id, era, clock }: RowState): Promise<string | null> {
  const [former] = await sql.run<Pick<StoredRow, 'data'>>(
    'SELECT data FROM former_rows WHERE user_id = ? AND id = ? AND era = ? AND clock = ?',
    ...[userId, id, era, clock],
  );
  return former?.data ?? null;
}

/** Keeps the text of a row that its device merges and sends: whoever has seen as much need not do that again. */
async function keepMerged(
  sql: Sql,
  userId: number,
  { id, isDeleted, data }: PushItem,
  { latest, clockOf }: Knowledge,
  { now }: UserClocks,
): Promise<void> {
  await sql.run(
    `INSERT INTO former_rows (user_id, id, era, clock, data, kept) VALUES (?, ?, ?, ?, ?, ?)
     ON CONFLICT (user_id, id, era, clock) DO NOTHING`,
    ...[userId, id, latest.era, clockOf(id), isDeleted ? '' : data, now],
  );
}

async function noteReturned(
  sql: Sql,
  userId: number,
  rows: readonly StoredRow[],
  time: number,
  { latest, clockOf }: Knowledge,
): Promise<void> {
  if (rows.length === 0) return;
  await sql.run(
    `INSERT INTO returned_rows (user_id, id, update_time, era, clock) VALUES ${rows.map(() => '(?, ?, ?, ?, ?)')}
     ON CONFLICT (user_id, id) DO UPDATE
     SET update_time = excluded.update_time, era = excluded.era, clock = excluded.clock`,
    ...rows.flatMap(({ id }) => [userId, id, time, latest.era, clockOf(id)]),
  );
}
