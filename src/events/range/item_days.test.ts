/*
 * Pins down which days a span covers in ordinary views and in month grids, and when it counts as
 * overlapping a range. The spans lie in June 2025 and start on the 3rd, so the tables need only
 * day numbers.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import {
  daysOfSpan,
  itemOverlapsRange,
  lastDayOfSpan,
  monthDaysOfSpan,
  type ShownSpan,
} from './item_days.ts';

function june(day: number, hour = 0, minute = 0): DateTime {
  return DateTime.wall(2025, 6, day, hour, minute);
}

function span(start: DateTime, end: DateTime | null, allDay = false): ShownSpan {
  return { start, end, allDay };
}

// The last two columns are the last day in ordinary views and in month grids. They differ only for
// the short night, which ends less than a day after it starts; exactly 24 hours is already too
// long for that.
test.each<[string, ShownSpan, number, number]>([
  ['without an end', span(june(3, 9), null), 3, 3],
  ['until midnight', span(june(3, 9), june(5)), 4, 4],
  ['a moment at midnight', span(june(3), june(3)), 3, 3],
  ['a short night', span(june(3, 23), june(4, 1)), 4, 3],
  ['a day and a night', span(june(3, 9), june(4, 9)), 4, 4],
  ['all day', span(june(3), june(5), true), 5, 5],
  ['all of two days', span(june(3), june(4), true), 4, 4],
  ['an end before the start', span(june(3, 9), june(2, 9)), 3, 3],
])('%s', (_, item, lastDay, lastMonthDay) => {
  expect(daysOfSpan(item).first).toBe(june(3).epochDay);
  expect(lastDayOfSpan(item)).toEqual(june(lastDay));
  expect(monthDaysOfSpan(item).last).toBe(june(lastMonthDay).epochDay);
});

test('touching a range is not a shared minute', () => {
  const meeting = span(june(3, 9), june(3, 10));
  // Each pair is the plain answer, then the one with `wholeMinute`. From 9:59 one minute is
  // shared, from 10:00 none, and from 10:01 the shared time is negative.
  const overlaps = (hour: number, minute: number) => [
    itemOverlapsRange(meeting, june(3, hour, minute), june(3, 12)),
    itemOverlapsRange(meeting, june(3, hour, minute), june(3, 12), { wholeMinute: true }),
  ];
  expect([overlaps(9, 59), overlaps(10, 0), overlaps(10, 1)]).toEqual([
    [true, true],
    [true, false],
    [false, false],
  ]);
});
