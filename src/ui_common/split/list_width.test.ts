/*
 * Checks the bounds of the list's width at three available widths.
 */
import { expect, test } from 'vitest';
import { listWidthRange } from './list_width.ts';

// At 390 the details take 0.6 × 390 = 234, so 156 is left, which also pulls the minimum below 200.
test.each([
  ['a wide window', 1000, false, 200, 340],
  ['a narrow one', 500, true, 200, 200],
  ['one too narrow for both', 390, true, 156, 156],
])('a list leaves room for its details in %s', (_, width, isCompact, minWidth, maxWidth) => {
  expect(listWidthRange(width, isCompact)).toEqual({ minWidth, maxWidth });
});
