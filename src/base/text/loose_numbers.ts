import type { JsonObject } from './json_object.ts';
import { parseInteger } from './stored_values.ts';

// Numbers as the cloud and older versions of the app write them.

/** 0 for what is no number. */
export function looseInteger(value: unknown): number {
  return typeof value === 'number' ? Math.trunc(value) || 0 : (parseInteger(value) ?? 0);
}

/** Seconds of the next thousand years have fewer digits than milliseconds since 1973. */
const mostSeconds = 99_999_999_999;

/** Milliseconds since 1970, from the first of these keys that has a time, be it in seconds or in milliseconds; else 0. */
export function looseTimestamp(row: JsonObject, keys: readonly string[]): number {
  const time = keys.map(key => looseInteger(row[key])).find(value => value > 0) ?? 0;
  return time > mostSeconds ? time : time * 1000;
}
