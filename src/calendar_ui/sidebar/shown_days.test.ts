/*
 * Checks which days each view marks around Sunday, 10 January 2027. A Sunday tells the week starts
 * apart: it ends a week from Monday (4 to 10) and begins one from Sunday (10 to 16).
 */
import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { shownDays } from './shown_days.ts';

test.each([
  ['day', 1, [10]],
  ['list', 1, [10]],
  ['days3', 1, [10, 11, 12]],
  ['week', 1, [4, 5, 6, 7, 8, 9, 10]],
  ['week', 7, [10, 11, 12, 13, 14, 15, 16]],
  ['month', 1, []],
  ['year', 1, []],
] as const)(
  'around a Sunday, the view %s with weeks from day %i shows the days %j',
  (view, weekStart, days) => {
    expect(shownDays(view, DateTime.wall(2027, 1, 10), weekStart).map(({ day }) => day)).toEqual(days);
  },
);
