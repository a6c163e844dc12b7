/*
 * Checks which pages hear of changed days, and when, on a clock that is moved by hand. Before each
 * test, pages for May, June and July 2025 listen to a new `DayChanges` and write to `drawn`, whose
 * order is therefore the order of the calls.
 */
import { beforeEach, expect, test } from 'vitest';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { DateTime } from '../base/time/date_time.ts';
import { DayChanges } from './day_changes.ts';

const clock = new ManualClock(0);
const june = DateTime.wall(2025, 6, 1);
let changes: DayChanges;
let drawn: string[];

beforeEach(() => {
  changes = new DayChanges(clock);
  drawn = [];
  for (const month of [5, 6, 7]) {
    const first = DateTime.wall(2025, month);
    const page = changes.ofDays(first, DateTime.wall(2025, month + 1, 0));
    page.listen(() => drawn.push(`month ${month}`));
  }
});

/**
 * Counts from 1 June: 0 is that day, -1 is 31 May and 31 is 2 July.
 */
function days(first: number, last: number) {
  return [{ first: june.epochDay + first, last: june.epochDay + last }];
}

test('a page hears of its own days only, and keepers of computed items before it', () => {
  changes.beforePages(() => drawn.push('cache'));
  changes.report(days(10, 11));
  expect(drawn.splice(0)).toEqual(['cache', 'month 6']);
  // Ends the pause after a notice; within it, the next report would wait.
  clock.advance(50);
  changes.report(days(-1, 0));
  expect(drawn.splice(0)).toEqual(['cache', 'month 5', 'month 6']);
  clock.advance(50);
  changes.report();
  expect(drawn).toEqual(['cache', 'month 5', 'month 6', 'month 7']);
});

test('many changes in a row are drawn at once and then together', () => {
  // Day 1 is told at once. Days 2, 3 and 31 wait for the end of the pause and share one notice.
  for (const day of [1, 2, 3, 31]) changes.report(days(day, day));
  expect(drawn.splice(0)).toEqual(['month 6']);
  clock.advance(50);
  expect(drawn.splice(0)).toEqual(['month 6', 'month 7']);
  clock.advance(1000);
  expect(drawn).toEqual([]);
});

test('a page hears nothing of what changed before it was there', () => {
  changes = new DayChanges(clock);
  for (let count = 0; count < 2; count++) changes.report();
  changes.ofDays(june, june).listen(() => drawn.push('june'));
  clock.advance(1000);
  expect(drawn).toEqual([]);
  changes.report();
  expect(drawn).toEqual(['june']);
});
