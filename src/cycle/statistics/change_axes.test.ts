/*
 * Checks the grid of the day axis and the choice of labelled points.
 */
import { expect, test } from 'vitest';
import { dayAxis, labelledPoints } from './change_axes.ts';

// For 26 to 35, 9 / 4 = 2.25 rounds up to step 5; one step is added beyond each end, giving 20 to
// 40.
test.each([
  ['cycles', { least: 26, most: 35 }, false, [20, 25, 30, 35, 40]],
  ['periods that are all alike', { least: 5, most: 5 }, true, [0, 1, 2, 3, 4, 5, 6]],
  ['a forgotten quarter of a year', { least: 28, most: 120 }, false, [0, 50, 100, 150, 200]],
])('the days of %s', (_, range, startsAtZero, ticks) => {
  expect(dayAxis(range, startsAtZero)).toMatchObject({ min: ticks[0], max: ticks.at(-1), ticks });
});

test('days are written below as many points as there is room for', () => {
  expect(labelledPoints(12, 340)).toEqual([0, 11]);
  expect(labelledPoints(12, 360)).toEqual([0, 6, 11]);
  // The middle index equals the last one here and appears once.
  expect(labelledPoints(2, 360)).toEqual([0, 1]);
});
