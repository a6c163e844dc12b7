import { parseAmount } from '../../base/text/parse_amount.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { measuresState } from './measures_state.ts';
import { unitOf, unitsIn } from './units.ts';

interface Written {
  readonly value: string;
  /** Unit of the record. */
  readonly unit?: string | undefined;
}

const slash = /[/／]/;

/**
 * The value as a number in the unit of the record. Null when what was written is no number, or one of something else.
 */
export function recordNumber({ value, unit = '' }: Written): number | null {
  const amount = parseAmount(value);
  const size = amount && unitsIn(unit, amount.unit);
  return amount && size !== null ? amount.number * size : null;
}

/** All numbers of a value: both of 138/85. None when what was written is something else. */
export function recordNumbers({ value, unit }: Written): readonly number[] {
  const numbers = value.split(slash).map(part => recordNumber({ value: part, unit }));
  return numbers.every(number => number !== null) ? numbers : [];
}

/** The unit that stands in the value itself: 元 of 1200元. */
export function writtenUnit(value: string): string {
  return parseAmount(value.split(slash).at(-1) ?? '')?.unit ?? '';
}

/** The value as it is stored: 1280.5 for 1,280.50, and 1200 for 1200元 where 元 is the unit of the record. */
export function plainValue({ value, unit = '' }: Written): string {
  const isPlain = /^[\d./e+-]*$/i.test(value) || (unit.trim() === '' && writtenUnit(value) !== '');
  return (!isPlain && recordNumbers({ value, unit }).join('/')) || value;
}

/** The units of the records with numbers. Of several names for one unit, the first counts. */
export function numericUnitsOf(records: readonly TrackerRecord[]): ReadonlySet<string> {
  const names = new Map<string, string>();
  for (const record of records) {
    const { kind } = unitOf(record.unit);
    if (!names.has(kind) && recordNumbers(record).length > 0) names.set(kind, record.unit.trim());
  }
  return new Set(names.values());
}

export interface NumbersOfRecords {
  /** The number of each record in this unit, or null. Where some say two, as 138/85, there is a list for each place. */
  readonly values: readonly [readonly (number | null)[], ...(readonly (number | null)[])[]];
  /** Whether the numbers have means, and no sums. */
  readonly areStates: boolean;
}

/** The sums of the records in these places, or their means; null where there is none. */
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

/** Shown in place of a mean where nothing was measured. */
export const noValue = '–';

/** Writes one number or several, as in 138/85: several have no fraction. */
export function numbersText(numbers: readonly (number | null)[], textOf: (number: number) => string): string {
  if (numbers.every(number => number === null)) return noValue;
  const figure = numbers.length > 1 ? (number: number) => number.toFixed(0) : textOf;
  return numbers.map(number => (number === null ? noValue : figure(number))).join('/');
}

export function numbersIn(unit: string, records: readonly TrackerRecord[]): NumbersOfRecords {
  const { kind, size } = unitOf(unit);
  const numbers = records.map(record => {
    const own = unitOf(record.unit);
    return own.kind === kind ? recordNumbers(record).map(number => (number * own.size) / size) : [];
  });
  const valuesAt = (place: number) => numbers.map(ofRecord => ofRecord[place] ?? null);
  const isState = ({ name, type }: TrackerRecord) => measuresState(`${name} ${type}`, unit);
  const areStates = records.every((record, place) => numbers[place]?.length === 0 || isState(record));
  const lengths = numbers.map(({ length }) => length).filter(length => length > 0);
  // A single 5/32 among kilometres is no reason to have no sum of them.
  const isSingle = !areStates && lengths.filter(length => length === 1).length * 2 > lengths.length;
  const most = isSingle ? 1 : lengths.reduce((a, b) => Math.max(a, b), 0);
  return {
    values: [
      valuesAt(0),
      ...Array.from({ length: Math.max(most - 1, 0) }, (_, place) => valuesAt(place + 1)),
    ],
    areStates: areStates || most > 1,
  };
}
