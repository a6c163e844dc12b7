import type { SqlValue } from '../../platform/sqlite.ts';

/** How the value of a record's map is stored in a column: flags as 1 and 0, lists and objects as JSON text. */
export function toSqlValue(value: unknown): SqlValue {
  if (value === undefined || value === null) return null;
  if (typeof value === 'string' || typeof value === 'number' || value instanceof Uint8Array) return value;
  return typeof value === 'boolean' ? Number(value) : JSON.stringify(value);
}
