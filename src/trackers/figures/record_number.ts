import type { TrackerRecord } from '../data/tracker_record.ts';
import { measuresState } from './measures_state.ts';
import { unitOf } from './units.ts';

/** `Number` would take an empty text and 0x10, `parseFloat` 12kg. */
const decimal = /^[+-]?(\d+\.?\d*|\.\d+)(e[+-]?\d+)?$/i;

/** Null when what was written is no number. */
export function recordNumber({ value }: Pick<TrackerRecord, 'value'>): number | null {
  const text = value.trim();
  const number = decimal.test(text) ? Number(text) : Number.NaN;
  return Number.isFinite(number) ? number : null;
}

/** Both of 138/85. None when what was written is something else. */
export function recordNumbers({ value }: Pick<TrackerRecord, 'value'>): readonly number[] {
  const numbers = value.split(/[/／]/).map(part => recordNumber({ value: part }));
  return numbers.every(number => number !== null) ? numbers : [];
}

/** Those of the records with numbers, each by the name that comes first. */
export function numericUnitsOf(records: readonly TrackerRecord[]): ReadonlySet<string> {
  const names = new Map<string, string>();
  for (const record of records) {
    const { kind } = unitOf(record.unit);
    if (!names.has(kind) && recordNumbers(record).length > 0) names.set(kind, record.unit.trim());
  }
  return new Set(names.values());
}

export interface NumbersOfRecords {
  /** Of each record the number in this unit, or null. Where some say two, as 138/85, there is a list for each place. */
  readonly values: readonly [readonly (number | null)[], ...(readonly (number | null)[])[]];
  /** They have means, and no sums. */
  readonly areStates: boolean;
}

/** What the records in these places add up to, or their means; null where there is none. */
export function summedUp(
  { values, areStates }: NumbersOfRecords,
  places: readonly number[],
): readonly (number | null)[] {
  return values.map(ofRecords => {
    const known = places.map(place => ofRecords[place] ?? null).filter(number => number !== null);
    const sum = known.reduce((total, number) => total + number, 0);
    if (!areStates) return sum;
    return known.length > 0 ? sum / known.length : null;
  });
}

/** Of several, as in 138/85, none has a fraction. */
export function numbersText(numbers: readonly number[], textOf: (number: number) => string): string {
  return numbers.map(numbers.length > 1 ? number => number.toFixed(0) : textOf).join('/');
}

export function numbersIn(unit: string, records: readonly TrackerRecord[]): NumbersOfRecords {
  const { kind, size } = unitOf(unit);
  const numbers = records.map(record => {
    const own = unitOf(record.unit);
    return own.kind === kind ? recordNumbers(record).map(number => (number * own.size) / size) : [];
  });
  const valuesAt = (place: number) => numbers.map(ofRecord => ofRecord[place] ?? null);
  const most = numbers.reduce((length, ofRecord) => Math.max(length, ofRecord.length), 0);
  const isState = ({ name, type }: TrackerRecord) => measuresState(`${name} ${type}`, unit);
  return {
    values: [
      valuesAt(0),
      ...Array.from({ length: Math.max(most - 1, 0) }, (_, place) => valuesAt(place + 1)),
    ],
    areStates: most > 1 || records.every((record, place) => numbers[place]?.length === 0 || isState(record)),
  };
}
