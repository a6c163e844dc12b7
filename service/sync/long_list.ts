import type { Sql, SqlValue } from '../storage/sql.ts';
import { PiecedAnswer } from '../web/pieced_answer.ts';
import { oneOf, readRows, type StoredRow, sizeOfRow, toWire } from './stored_row.ts';

const rowsPerPage = 500;
const bytesPerPage = 1_000_000;

/** A place in the list of a kind: `update_time` and `id` of a row. */
export type ListPlace = readonly [number, number];

export interface Wanted {
  readonly userId: number;
  readonly condition: string;
  readonly values: readonly SqlValue[];
  /** The list begins after this place. */
  readonly start: ListPlace;
  /** Whether to list only as much as a page holds. */
  readonly isPage: boolean;
}

interface Page {
  readonly ids: readonly number[];
  readonly bytes: number;
  /** Where the page ends. Null when there is nothing after it. */
  readonly end: ListPlace | null;
}

/** How much an answer may hold before it is sent, in all its lists together. */
export class Room {
  private bytes = 250_000;

  take(bytes: number): boolean {
    const hasRoom = bytes <= this.bytes;
    if (hasRoom) this.bytes -= bytes;
    return hasRoom;
  }
}

/** A list whose rows are read while it is sent, as they are then. */
class LongList {
  constructor(readonly pages: (sql: Sql) => AsyncIterable<readonly StoredRow[]>) {}
}

/**
 * Lists rows, the oldest changes first, as devices get them. `end` is where the first page ends, unless it is the last.
 */
export async function listRows(sql: Sql, wanted: Wanted, room: Room) {
  const { userId, isPage } = wanted;
  const first = await findPage(sql, wanted);
  const isShort = (isPage || !first.end) && room.take(first.bytes);
  if (isShort) return { rows: (await readPage(sql, userId, first)).map(toWire), end: first.end };
  const begun = isPage ? { ...first, end: null } : first;
  return { rows: new LongList(later => readInPages(later, wanted, begun)), end: first.end };
}

/** Reads rows page by page. */
export async function* readInPages(
  sql: Sql,
  wanted: Omit<Wanted, 'isPage'>,
  first?: Page,
): AsyncGenerator<readonly StoredRow[]> {
  let page = first ?? (await findPage(sql, wanted));
  yield readPage(sql, wanted.userId, page);
  while (page.end) {
    page = await findPage(sql, { ...wanted, start: page.end });
    yield readPage(sql, wanted.userId, page);
  }
}

/** Finds the rows of a page: at least one, however large it is. */
async function findPage(
  sql: Sql,
  { userId, condition, values, start }: Omit<Wanted, 'isPage'>,
): Promise<Page> {
  const rows = await sql.run<{ update_time: number; id: number; size: number }>(
    `SELECT update_time, id, ${sizeOfRow} AS size FROM rows
     WHERE user_id = ? AND (update_time, id) > (?, ?) AND ${condition}
     ORDER BY update_time, id LIMIT ${rowsPerPage + 1}`,
    userId,
    ...start,
    ...values,
  );
  const ids: number[] = [];
  let bytes = 0;
  for (const { id, size } of rows) {
    const isFull = ids.length === rowsPerPage || (ids.length > 0 && bytes + size > bytesPerPage);
    const last = rows[ids.length - 1];
    if (isFull && last) return { ids, bytes, end: [last.update_time, last.id] };
    ids.push(id);
    bytes += size;
  }
  return { ids, bytes, end: null };
}

async function readPage(sql: Sql, userId: number, { ids }: Page): Promise<readonly StoredRow[]> {
  return ids.length > 0 ? readRows(sql, userId, oneOf('id', ids), ...ids) : [];
}

/** Turns an answer with long lists into one in pieces. */
export function inPieces(answer: object, sql: Sql): object {
  const isLong = Object.values(answer).some(value => value instanceof LongList);
  return isLong ? new PiecedAnswer(() => piecesOf(answer, sql)) : answer;
}

async function* piecesOf(answer: object, sql: Sql): AsyncIterable<string> {
  yield '{"errcode":0';
  for (const [name, value] of Object.entries(answer)) {
    yield `,${JSON.stringify(name)}:`;
    if (value instanceof LongList) yield* rowsOf(value, sql);
    else yield JSON.stringify(value);
  }
  yield '}';
}

async function* rowsOf(list: LongList, sql: Sql): AsyncIterable<string> {
  yield '[';
  let comma = '';
  for await (const page of list.pages(sql)) {
    for (const row of page) {
      yield comma + JSON.stringify(toWire(row));
      comma = ',';
    }
  }
  yield ']';
}
