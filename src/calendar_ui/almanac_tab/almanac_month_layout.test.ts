/*
 * Checks where a pulled month and a scrolled page come to rest, with numbers on both sides of the
 * limits.
 */
import { expect, test } from 'vitest';
import { maxExtension, restingExtension, snapTarget } from './almanac_month_layout.ts';

test('a month can be pulled as tall as the page, and never becomes lower than it is', () => {
  // Over the base height of 336, a room of 704 leaves 368; 300 would give -36, which becomes 0.
  expect([maxExtension(704), maxExtension(300)]).toEqual([368, 0]);
});

test.each([
  ['a little', 100, 900, 0],
  ['nearly all the way', 290, -900, 400],
  ['less than half way', 160, 0, 0],
  ['more than half way', 240, 0, 400],
  ['thrown open', 160, 600, 400],
  ['thrown shut', 240, -600, 0],
])('pulled %s', (_, extension, velocity, rest) => {
  // With 400 as the largest, speed counts only between 120 and 280.
  expect(restingExtension(extension, 400, velocity)).toBe(rest);
});

test.each([
  ['hardly moved', 6, true, null],
  ['on its way down', 100, true, 272],
  ['on its way up', 100, false, 0],
  ['there already', 270, true, null],
  ['among the cards', 400, true, null],
])('a page that stops %s', (_, offset, isScrollingDown, target) => {
  // The week is pinned at max(140, 336 - 64) = 272, so from 270 the 2 pixels left are too few to
  // move.
  const rows = { height: 332, rowHeight: 64, weekRowOffset: 140 };
  expect(snapTarget({ offset, isScrollingDown, rows, largestOffset: 900 })).toBe(target);
});
