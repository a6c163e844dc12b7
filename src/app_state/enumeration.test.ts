/*
 * Tests how `Enumeration.read` treats stored values.
 */
import { expect, test } from 'vitest';
import { CalendarAccountType, RecurrenceDateFilter } from './enumerations.ts';

test('a stored member is read by its index, its name or its text form', () => {
  expect(RecurrenceDateFilter.read(1)).toBe('legalHoliday');
  expect(RecurrenceDateFilter.read('legalWorkday')).toBe('legalWorkday');
  expect(CalendarAccountType.read(CalendarAccountType.textOf('outlook'))).toBe('outlook');
  // With two members, 2 lies just past the end; the prefix 'SyncStatus.' belongs to another set,
  // so the whole text form must match.
  for (const unknown of [2, -1, 0.5, 'legal', 'SyncStatus.legalHoliday', null, undefined]) {
    expect(RecurrenceDateFilter.read(unknown)).toBeNull();
  }
});
