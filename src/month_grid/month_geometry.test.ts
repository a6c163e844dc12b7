/*
 * Checks the arithmetic of months and the keys that move from day to day, with dates as text. The
 * cases favour edges: months of four and six rows, both ends of the calendar, and months too short
 * for the day.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../base/time/date_time.ts';
import { dayAfterKey } from './day_keys.ts';
import { dayInMonth, firstOfMonthSince1900, monthGeometry, monthIndexSince1900 } from './month_geometry.ts';

const monday = 1;
const sunday = 7;

// The second case starts from the 15th to show that any day of the month will do. The 1st is a
// Sunday, column 6, so the first cell lies six days earlier, on 23 February.
test.each([
  ['begins in the first column', '2027-02-01', monday, '2027-02-01', 0, 28, 4],
  ['begins in the last one', '2026-03-15', monday, '2026-02-23', 6, 31, 6],
  ['with weeks from Sunday', '2026-03-01', sunday, '2026-03-01', 0, 31, 5],
])('a month that %s', (_, month, weekStart, first, firstColumn, dayCount, rowCount) => {
  const { firstDay, ...rest } = monthGeometry(day(month), weekStart);
  expect([firstDay.formatDateKey(), rest]).toEqual([first, { firstColumn, dayCount, rowCount }]);
});

test('months are counted from January 1900 to December 2100', () => {
  // December 1899 would be -1 and January 2101 would be 2412; both are held within 0 to 2411.
  const indexOf = (text: string) => monthIndexSince1900(day(text));
  expect([indexOf('1899-12-31'), indexOf('1900-02-28'), indexOf('2101-01-01')]).toEqual([0, 1, 2411]);
  expect(firstOfMonthSince1900(2411).formatDateKey()).toBe('2100-12-01');
  expect(dayInMonth({ year: 2025, month: 2 }, 29).formatDateKey()).toBe('2025-02-28');
});

// Moves stop at the ends of the calendar: a month after 5 December 2100 gives that year's last
// day. Undefined means that the key leads to no day.
test.each([
  ['ArrowDown', '2025-10-28', '2025-11-04'],
  ['ArrowLeft', '1900-01-01', '1900-01-01'],
  ['Home', '2025-10-05', '2025-09-29'],
  ['End', '2025-09-30', '2025-10-05'],
  ['PageUp', '2025-03-31', '2025-02-28'],
  ['PageDown', '2100-12-05', '2100-12-31'],
  ['Shift PageDown', '2024-02-29', '2025-02-28'],
  ['Enter', '2025-10-28', undefined],
  ['Control ArrowLeft', '2025-10-28', undefined],
])('%s leads from %s to %s', (keys, from, to) => {
  // The last word is the key and the first may name a modifier; a single word is the key itself.
  const pressed = {
    key: keys.split(' ').at(-1) ?? '',
    shiftKey: keys.startsWith('Shift'),
    ctrlKey: keys.startsWith('Control'),
    altKey: false,
    metaKey: false,
  };
  expect(dayAfterKey(day(from), pressed, monday)?.formatDateKey()).toBe(to);
});

function day(text: string): DateTime {
  const value = DateTime.parse(text);
  if (!value) throw new Error(text);
  return value;
}
