/*
 * Checks how `RowPlaces` finds rows from guessed and seen heights, and how holding freezes the
 * total height. The records differ only in their ids, so all have the same guessed height, and
 * `topOf(1)` tells what it is.
 */
import { expect, test } from 'vitest';
import { TrackerRecord } from '../../data/tracker_record.ts';
import { RowPlaces } from './row_places.ts';

const records = Array.from({ length: 20_000 }, (_, row) => new TrackerRecord({ id: `${row}`, name: '体重' }));

test('rows are found by their guessed heights, then by those they have', () => {
  const heights = new Map<string, number>();
  const places = new RowPlaces(records, heights);
  const guessed = places.topOf(1);
  expect(places.rowsWithin(-700, 500)).toEqual({ first: 0, end: 8 });
  // Ranges widen to multiples of 4: the lower edge falls in row 1010, and 1011 rows round up to
  // 1012.
  expect(places.rowsWithin(guessed * 1000, guessed * 1010)).toEqual({ first: 1000, end: 1012 });
  expect(places.rowsWithin(guessed * 19_999, guessed * 30_000)).toEqual({ first: 19_996, end: 20_000 });

  for (let row = 0; row < 10; row++) places.see(row, 1000);
  expect([places.topOf(10), places.topOf(11)]).toEqual([10_000, 10_000 + guessed]);
  // A new record at the top moves the others down.
  const [added, ...others] = [new TrackerRecord({ id: 'new', name: '体重' }), ...records];
  // Seen heights are kept by record id, so the ten rows of 1000 keep theirs one place further
  // down, and only the new row is guessed.
  expect(new RowPlaces([added, ...others], heights).topOf(11)).toBe(10_000 + guessed);
});

test('all rows together stay as high as they are while the scroll bar is held, however high those in sight are', () => {
  const places = new RowPlaces(records, new Map());
  const height = places.heightFrom(0);
  places.hold();
  places.see(0, 1000);
  // Row 0 has grown to 1000, and the rest gives way by as much, so the sum is still the held
  // height.
  expect(places.topOf(1) + places.heightFrom(1)).toBe(height);
  places.release();
  expect(places.heightFrom(0)).toBeGreaterThan(height);
  expect(places.heightFrom(records.length)).toBe(0);
});
