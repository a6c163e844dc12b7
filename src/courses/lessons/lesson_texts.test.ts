/*
 * Checks how period names are joined into a range when they are unnumbered, oddly spaced, blank or
 * absent.
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { PeriodTime, Timetable } from '../data/timetable.ts';
import { periodRangeLabel } from './lesson_texts.ts';

test.each([
  [1, 1, '早读'],
  [1, 2, '早读—第1节'],
  [2, 3, '第1—2节'],
  [3, 4, '第2—4节'],
  [4, 4, '第4节'],
  [4, 9, '第4—9节'],
])('periods %i to %i are %s', (start, end, text) => {
  // Period 4 is blank and period 9 does not exist, so both fall back to their index.
  const names = ['早读', '第1节', ' 第 2 节', ' '];
  const periods = names.map((name, at) => new PeriodTime({ index: at + 1, name }));
  const term = new Timetable({ uuid: 'autumn', termStart: DateTime.wall(2026, 9, 7), periods });
  expect(periodRangeLabel(term, start, end)).toBe(text);
});
