import { DateTime } from '../time/date_time.ts';
import { FormatError } from './format_error.ts';
import { isJsonObject, type JsonObject } from './json_object.ts';

// Readers for values of stored JSON and rows. Absent and null are the same. A value of the wrong type throws, so that
// the record is left in place unread instead of being written back without the value.

export function readText(value: unknown): string | null {
  if (value === undefined || value === null) return null;
  if (typeof value === 'string') return value;
  throw new TypeError(`A text was expected, not a ${typeof value}`);
}

export function readInteger(value: unknown): number | null {
  if (value === undefined || value === null) return null;
  if (typeof value === 'number' && Number.isInteger(value)) return value;
  throw new TypeError(`An integer was expected, not a ${typeof value}`);
}

export function readList(value: unknown): readonly unknown[] | null {
  if (value === undefined || value === null) return null;
  if (Array.isArray(value)) return value;
  throw new TypeError(`A list was expected, not a ${typeof value}`);
}

/** SQLite keeps truth values as 1 and 0. */
export function isSet(value: unknown): boolean {
  return value === true || value === 1;
}

/** Takes the text of a decimal integer as well. Null for anything else. */
export function parseInteger(value: unknown): number | null {
  if (typeof value === 'number') return Number.isInteger(value) ? value : null;
  return typeof value === 'string' && /^\s*[+-]?\d+\s*$/.test(value) ? Number(value) : null;
}

export function textForm(value: unknown): string | null {
  return value === undefined || value === null ? null : String(value);
}

/** Reads a date that the app has set. A damaged one reads as none: a time stamp must not cost the record. */
export function readDate(value: unknown): DateTime | null {
  const text = textForm(value);
  // Checked first, since most records lack most of their dates and each start reads thousands.
  return text ? DateTime.parse(text) : null;
}

/** Reads a date that the user has set. A damaged one throws, or the next save would lose it. */
export function readExactDate(value: unknown): DateTime | null {
  const text = readText(value);
  const date = readDate(text);
  if (text && !date) throw new FormatError('A date was expected', text);
  return date;
}

/** Parses a value that may be stored as JSON or as a JSON text, as settings and lists inside a record are. */
export function decodeText(value: unknown): unknown {
  if (typeof value !== 'string') return value;
  return value === '' ? null : JSON.parse(value);
}

/** Reads an object or the JSON text of one. Other values count as none, other texts throw. */
export function readStoredObject(value: unknown): JsonObject | null {
  const json = decodeText(value);
  if (isJsonObject(json)) return json;
  if (typeof value !== 'string' || json === null) return null;
  throw new TypeError('The text of an object was expected');
}

/** Reads a list or the JSON text of one. Other values count as none, other texts throw. */
export function readStoredList(value: unknown): readonly unknown[] | null {
  return typeof value === 'string' || Array.isArray(value) ? readList(decodeText(value)) : null;
}

/**
 * Reads each entry of a list. Entries that cannot be read are given back as they are, to be stored again with the
 * others.
 */
export function readEach<T>(
  list: readonly unknown[],
  read: (value: unknown) => T,
): { readonly values: readonly T[]; readonly unread: readonly unknown[] } {
  const values: T[] = [];
  const unread: unknown[] = [];
  for (const value of list) {
    try {
      values.push(read(value));
    } catch {
      unread.push(value);
    }
  }
  return { values, unread };
}
