/*
 * Covers how a StatutoryDayTable starts from the built-in snapshot, which values it accepts in its
 * place, and how its marks override the ordinary working week. Each test makes its own table,
 * since applying a snapshot changes it for good.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { StatutoryDayTable } from './statutory_day_table.ts';
import { WorkStateSnapshot } from './work_state_snapshot.ts';

const newYear = { date: '20260101', state: '休' };

test('knows the announced days and takes whole years from a newer snapshot', () => {
  const table = new StatutoryDayTable();
  const marks = () =>
    [DateTime.wall(2025, 10, 11), DateTime.wall(2026, 1, 1), DateTime.wall(2026, 2, 15)].map(day =>
      table.statutoryDayMark(day),
    );
  // 33 marks for 2025, 39 for 2026 and 34 for 2027, make-up workdays included; this changes with
  // the built-in lists.
  expect(table.snapshot.days.size).toBe(106);
  expect(marks()).toEqual(['班', '休', '休']);

  expect(table.apply({ version: '2611', data: [newYear] })).toBe(false);
  // Versions compare as numbers, so the leading zero does not matter: 2612 is above 2611.
  expect(table.apply({ version: '02612', data: [newYear] })).toBe(true);
  // The new snapshot names only one day of 2026, yet it replaces that whole year, so 15 February
  // loses its mark. 2025 is not named and stays.
  expect(marks()).toEqual(['班', '休', '']);
  // The refused snapshot must not count as a change.
  expect(table.revision.value).toBe(1);

  const { snapshot } = table;
  expect(WorkStateSnapshot.parse(snapshot.toJson())).toEqual(snapshot);
  // 41 digits is the longest version accepted, far beyond exact number range, hence the comparison
  // as BigInt. After it, 2613 is older.
  expect(table.apply({ version: '9'.repeat(41), data: [newYear] })).toBe(true);
  expect(table.apply({ version: '2613', data: [newYear] })).toBe(false);
});

test.each([
  ['no object', 'text'],
  ['a version of other characters', { version: '12a', data: [newYear] }],
  ['version 0', { version: '0', data: [newYear] }],
  ['a version too long', { version: '1'.repeat(42), data: [newYear] }],
  ['no days', { version: '2612', data: [] }],
  ['too many days', { version: '2612', data: Array(10_001).fill(newYear) }],
  ['a day twice', { version: '2612', data: [newYear, newYear] }],
  ['a day that does not exist', { version: '2612', data: [newYear, { date: '20260230', state: '休' }] }],
  ['a day before the calendar', { version: '2612', data: [{ date: '18991231', state: '休' }] }],
  ['another mark', { version: '2612', data: [{ date: '20260102', state: '假' }] }],
])('refuses a snapshot as a whole: %s', (_, value) => {
  const table = new StatutoryDayTable();
  expect(table.apply(value)).toBe(false);
  expect(table.snapshot.version).toBe('2611');
});

test.each([
  ['a Wednesday', 2025, 6, 18, true],
  ['a Sunday', 2025, 6, 22, false],
  ['a Sunday that makes up for a day off', 2025, 9, 28, true],
  ['a Wednesday off', 2025, 10, 1, false],
])('tells legal workdays: %s', (_, year, month, day, expected) => {
  expect(new StatutoryDayTable().isLegalWorkday(DateTime.wall(year, month, day))).toBe(expected);
});
