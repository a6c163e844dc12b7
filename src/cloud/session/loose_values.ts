import { parseInteger } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';

// Values of the account as different versions of the service write them.

export function readTruthy(value: unknown): boolean {
  if (typeof value === 'number') return value !== 0;
  return value === true || /^(1|true|yes)$/i.test(String(value ?? '').trim());
}

export function readLooseInt(value: unknown): number {
  if (typeof value === 'boolean') return value ? 1 : 0;
  return typeof value === 'number' ? Math.trunc(value) : (parseInteger(value) ?? 0);
}

const mostSeconds = 10_000_000_000;

/** Seconds since 1970, from seconds, milliseconds or a date and time; else 0. */
export function readEpochSeconds(value: unknown): number {
  const count = parseInteger(value);
  if (count !== null) return count > mostSeconds ? Math.round(count / 1000) : count;
  const time = typeof value === 'string' ? DateTime.parse(value.trim()) : null;
  return time ? Math.floor(time.instant / 1000) : 0;
}
