import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { shownDays } from './shown_days.ts';

test.each([
  ['day', [10]],
  ['list', [10]],
  ['days3', [10, 11, 12]],
  ['week', [4, 5, 6, 7, 8, 9, 10]],
  ['month', []],
  ['year', []],
] as const)('around a Sunday, the view %s shows the days %j', (view, days) => {
  expect(shownDays(view, DateTime.wall(2027, 1, 10)).map(({ day }) => day)).toEqual(days);
});
