import type { Sql, SqlValue } from '../storage/sql.ts';

export interface StoredRow {
  readonly id: number;
  readonly kind: number;
  readonly client_id: string;
  readonly user_data: string;
  /** JSON. */
  readonly data: string;
  /** A deleted row stays, or a device that returns after years would not learn of it. */
  readonly is_delete: number;
  readonly update_time: number;
  /**
   * Hash of the `data` that it was last created with: the same text again is a repeat. Null when a device has brought
   * it back.
   */
  readonly created_hash: string | null;
  /** The calendar of an event, or what a record has in common with the same one made on another device. */
  readonly link: string | null;
}

const columns = [
  'id',
  'kind',
  'client_id',
  'user_data',
  'data',
  'is_delete',
  'update_time',
  'created_hash',
  'link',
] as const satisfies readonly (keyof StoredRow)[];

/** SQL for the bytes of a row, of what may be long. */
export const sizeOfRow = 'octet_length(data) + octet_length(user_data)';

/** Reads rows of a user, the oldest changes first. */
export function readRows(
  sql: Sql,
  userId: number,
  condition: string,
  ...values: readonly SqlValue[]
): Promise<readonly StoredRow[]> {
  return sql.run(
    `SELECT ${columns} FROM rows WHERE user_id = ? AND ${condition} ORDER BY update_time, id`,
    userId,
    ...values,
  );
}

/** Writes rows. One with a known id takes the place of what is there. */
export async function writeRows(
  sql: Sql,
  userId: number,
  rows: readonly StoredRow[],
  time: number,
): Promise<void> {
  const marks = `(?, ${columns.map(() => '?')})`;
  await sql.run(
    `INSERT INTO rows (user_id, ${columns}) VALUES ${rows.map(() => marks)}
     ON CONFLICT (user_id, id) DO UPDATE SET ${columns.map(name => `${name} = excluded.${name}`)}`,
    ...rows.flatMap(row => [userId, ...columns.map(name => ({ ...row, update_time: time })[name])]),
  );
}

export function oneOf(column: keyof StoredRow, values: readonly unknown[]): string {
  return `${column} IN (${values.map(() => '?')})`;
}

/** The row as devices get it. */
export function toWire({ id, client_id, user_data, data, is_delete, update_time }: StoredRow) {
  return { id, client_id, user_data, data, is_delete, update_time };
}
