/*
 * Checks where the clock places examples for a given moment, above all at the ends of days, weeks,
 * months and years.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../base/time/date_time.ts';
import { DemoSeedClock } from './demo_seed_clock.ts';

// 2025-06-22 is a Sunday, so Monday of week 0 lies six days back, on the 16th. Hour 24 runs over
// into the next day.
test.each<[string, (clock: DemoSeedClock) => DateTime, string]>([
  ['2025-06-18T23:50', clock => clock.daysFromToday(0), '2025-06-18T09:00'],
  ['2025-06-18T23:50', clock => clock.daysFromToday(11, 24, 30), '2025-06-30T00:30'],
  ['2025-06-22', clock => clock.dayInWeek(0, 1, 8), '2025-06-16T08:00'],
  ['2025-06-22', clock => clock.dayInWeek(1, 7), '2025-06-29T09:00'],
  ['2025-12-31', clock => clock.dayOfMonthAhead(2, 31), '2026-02-28T09:00'],
  ['2025-01-31', clock => clock.dayOfMonthAhead(-2, 5), '2024-11-05T09:00'],
  ['2025-05-02', clock => clock.lastSaturdayOfMonth(19), '2025-05-31T19:00'],
  ['2025-06-30', clock => clock.thirdWednesdayOfMonth(21, 30), '2025-06-18T21:30'],
])('made at %s: %s is %s', (now, place, expected) => {
  expect(place(new DemoSeedClock(at(now)))).toEqual(at(expected));
});

function at(text: string): DateTime {
  const time = DateTime.parse(text);
  // A mistyped time in the table fails with its own text.
  if (!time) throw new Error(text);
  return time;
}
