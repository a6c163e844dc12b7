/*
 * Checks that a layout is given up late and taken back only when it fits fully.
 */
import { expect, test } from 'vitest';
import { chooseLayout } from './steady_layout.ts';

const layouts = [300, 200, 100].map(neededWidth => ({ neededWidth }));

test('a width that trembles around a threshold changes nothing', () => {
  // Each result is fed back as the present layout: 296 keeps the first, 293 drops it.
  let present = 0;
  const chosen = [310, 302, 299, 296, 301, 297, 293, 299, 296, 300, 297].map(width => {
    present = chooseLayout(layouts, width, present);
    return present;
  });
  expect(chosen).toEqual([0, 0, 0, 0, 0, 0, 1, 1, 1, 0, 0]);
});

test('what fits nowhere gets the narrowest layout', () => {
  expect(chooseLayout(layouts, 50, 0)).toBe(2);
});
