/*
 * Checks how a mask is fitted to a term of another length, and how it is cut in two at a week.
 */
import { expect, test } from 'vitest';
import { adaptWeekMask, buildWeekMask, splitWeekMask } from './week_mask.ts';

const odd = buildWeekMask(16, 'odd');

// The empty mask equals every pattern of length 0, but without a "1" it counts as custom and gets
// zeros only.
test.each([
  ['1010101010101010', 20, true, `${odd}1010`],
  ['0101', 6, true, '010101'],
  ['1111', 6, true, '111111'],
  ['1111', 6, false, '111100'],
  // Only the first and the third week, not all odd ones.
  ['10100', 7, true, '1010000'],
  ['1100', 6, true, '110000'],
  ['0000', 6, true, '000000'],
  ['', 3, true, '000'],
  ['11011', 3, true, '110'],
])('%s in %i weeks, going on: %s', (mask, weeks, extend, adapted) => {
  expect(adaptWeekMask(mask, weeks, extend)).toBe(adapted);
});

// Both parts keep the length of the term: week 9 of 3 leaves all in the first part.
test.each([
  ['111111', 3, 6, ['110000', '001111']],
  ['11', 2, 4, ['1000', '0100']],
  ['111', 1, 3, ['000', '111']],
  ['111', 9, 3, ['111', '000']],
  ['111', 1, 0, ['', '']],
])('%s before and from week %i of %i', (mask, week, weeks, parts) => {
  expect(splitWeekMask(mask, week, weeks)).toEqual(parts);
});
