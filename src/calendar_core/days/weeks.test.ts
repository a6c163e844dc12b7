/*
 * Checks week numbers, both by the ISO rule and counted from a user's own date, and the column
 * order for different first weekdays.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { weekColumnOfDate, weekdayHeaderLabels, weekNumberLabel } from './weeks.ts';

const noRange = { customWeekStartDate: null, customWeekEndDate: null };

// 3 January 2027 is a Sunday whose Thursday is 31 December 2026, so it still belongs to week 53.
test.each([
  ['2026-01-01', 1, '1'],
  ['2025-12-29', 1, '1'],
  ['2027-01-03', 1, '53'],
  ['2027-06-17', 1, '24'],
  // A row from Sunday to Saturday goes by its Thursday as a whole.
  ['2027-06-13', 7, '24'],
  ['2027-06-19', 7, '24'],
  ['2027-01-02', 7, '53'],
])('%s in weeks from weekday %i is in week %s', (date, weekStart, expected) => {
  expect(weekNumberLabel(DateTime.wall(...ymd(date)), { ...noRange, weekStart })).toBe(expected);
});

test('counts the weeks of a term from the week that holds its first day', () => {
  const term = {
    weekStart: 1,
    customWeekStartDate: DateTime.wall(2025, 9, 3),
    customWeekEndDate: DateTime.wall(2026, 1, 16),
  };
  // 2 September shares a week with the first day but lies before it, so it has no number. Monday
  // 12 January is 133 days after Monday 1 September: 133 / 7 + 1 = 20.
  const days = ['2025-09-02', '2025-09-03', '2025-09-07', '2025-09-08', '2026-01-16', '2026-01-17'];
  expect(days.map(day => weekNumberLabel(DateTime.wall(...ymd(day)), term))).toEqual([
    '',
    '1',
    '1',
    '2',
    '20',
    '',
  ]);
});

test('a week begins on the day that the user has chosen', () => {
  expect(weekdayHeaderLabels(1).join('')).toBe('一二三四五六日');
  expect(weekdayHeaderLabels(7).join('')).toBe('日一二三四五六');
  const monday = DateTime.wall(2024, 1, 1);
  // When weeks begin on Tuesday, Monday comes last: (1 - 2 + 7) % 7 = 6.
  expect([1, 2, 7].map(weekStart => weekColumnOfDate(monday, weekStart))).toEqual([0, 6, 1]);
});

function ymd(date: string): [number, number, number] {
  const [year = 0, month = 0, day = 0] = date.split('-').map(Number);
  return [year, month, day];
}
