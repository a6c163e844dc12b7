import type { JsonObject } from './json_object.ts';
import { parseInteger } from './stored_values.ts';

// Reads numbers as the cloud and older versions of the app write them.

/** The integer, or 0 when the value is no number. */
export function looseInteger(value: unknown): number {
  return typeof value === 'number' ? Math.trunc(value) || 0 : (parseInteger(value) ?? 0);
}

/** A time in seconds stays below this number for a thousand years; one in milliseconds has been above it since 1973. */
const mostSeconds = 99_999_999_999;

/**
 * The first time stamp among these keys, in milliseconds since 1970, whether it is stored in seconds or in
 * milliseconds; 0 without one.
 */
export function looseTimestamp(row: JsonObject, keys: readonly string[]): number {
  const time = keys.map(key => looseInteger(row[key])).find(value => value > 0) ?? 0;
  return time > mostSeconds ? time : time * 1000;
}
