import type { TrackerRecord } from '../data/tracker_record.ts';

/** `Number` would take an empty text and 0x10, `parseFloat` 12kg. */
const decimal = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

/** Null when what was written is no number. */
export function recordNumber({ value }: Pick<TrackerRecord, 'value'>): number | null {
  const text = value.trim();
  const number = decimal.test(text) ? Number(text) : Number.NaN;
  return Number.isFinite(number) ? number : null;
}

/** Those of the records with numbers. An empty one is a unit, too: nobody knows what 3 and 3 km add up to. */
export function numericUnitsOf(records: readonly TrackerRecord[]): ReadonlySet<string> {
  return new Set(records.filter(record => recordNumber(record) !== null).map(({ unit }) => unit.trim()));
}
