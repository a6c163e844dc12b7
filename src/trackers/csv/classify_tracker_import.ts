import { normalizeItemText } from '../data/normalize_item_text.ts';
import type { RecordIndex } from '../data/record_index.ts';
import type { TrackerRecord } from '../data/tracker_record.ts';
import { recordNumber } from '../figures/record_number.ts';

export interface TrackerImportPlan {
  readonly total: number;
  /** Records that are not stored yet, in the order of the file. */
  readonly newRecords: readonly TrackerRecord[];
  /** Number of rows whose record is stored already. */
  readonly duplicates: number;
  /** Number of new records at a minute for which their item has another value, too. */
  readonly sameMinute: number;
}

const mostRecords = 2000;

export class CsvTooManyRowsError extends Error {
  override readonly name = 'CsvTooManyRowsError';
  readonly limit = mostRecords;

  constructor(readonly count: number) {
    super(`${count} records`);
  }
}

/**
 * Finds the rows that are new. Each stored record stands for one row at most, so that equal rows of a file stay as many
 * as they are.
 */
export function classifyTrackerImport(
  rows: readonly TrackerRecord[],
  trackers: Pick<RecordIndex, 'recordsOfName'>,
): TrackerImportPlan {
  if (rows.length > mostRecords) throw new CsvTooManyRowsError(rows.length);
  const stored = [...new Set(rows.map(({ name }) => name))].flatMap(name => trackers.recordsOfName(name));
  const unmatched = new Map<string, TrackerRecord[]>();
  for (const record of stored) {
    const same = unmatched.get(keyOf(record));
    if (same) same.push(record);
    else unmatched.set(keyOf(record), [record]);
  }
  const isNew = (isSame: (row: TrackerRecord, other: TrackerRecord) => boolean) => (row: TrackerRecord) => {
    const others = unmatched.get(keyOf(row)) ?? [];
    const place = others.findIndex(other => isSame(row, other));
    if (place !== -1) others.splice(place, 1);
    return place === -1;
  };
  // Rows that are the same in all are matched first, or one of two that differ in their texts could be taken for the
  // other.
  const newRecords = rows
    .filter(isNew((row, other) => textsOf(row) === textsOf(other)))
    .filter(isNew(() => true));

  const values = new Map<string, Set<string>>();
  let sameMinute = 0;
  for (const record of [...stored, ...newRecords]) {
    const known = values.get(minuteOf(record)) ?? new Set();
    values.set(minuteOf(record), known);
    const value = plainText(record.value);
    if (record.id === '' && [...known].some(other => other !== value)) sameMinute++;
    known.add(value);
  }
  return { total: rows.length, newRecords, duplicates: rows.length - newRecords.length, sameMinute };
}

/** What a row is known by. Without a value, the category tells one check-in of a minute from another. */
function keyOf(record: TrackerRecord): string {
  const value = plainText(record.value);
  return JSON.stringify([minuteOf(record), value, value === '' ? plainText(record.type) : '']);
}

/**
 * The item and the minute of a record. Old records may carry the name of their item with other blanks than the rows do.
 */
function minuteOf({ name, year, month, day, hour, minute }: TrackerRecord): string {
  return JSON.stringify([normalizeItemText(name), year, month, day, hour, minute]);
}

function textsOf({ type, unit, desc }: TrackerRecord): string {
  return JSON.stringify([type, unit, desc].map(plainText));
}

/** A text as it is compared: spreadsheets make 4 of 4.0, and 1,280 of 1280. */
function plainText(text: string): string {
  return String(recordNumber({ value: text }) ?? text.trim());
}
