/*
 * Checks at which widths the header gives up its marks, its switch labels and its badge.
 */
import { expect, test } from 'vitest';
import { layOutHeader } from './detail_header_layout.ts';

/** The switch is 180 wide with labels, and 80 without. */
const switchWidth = (available: number) => (available >= 180 ? 180 : 80);

// At 568, 516 remain beside menu and gaps; less 80 for the title that is 436, just enough for 180
// + 32 + 8 + 216.
test.each([
  { width: 1000, hasMarks: true, hasBadge: true, titleWidth: 552 },
  { width: 568, hasMarks: true, hasBadge: true, titleWidth: 120 },
  { width: 567, hasMarks: false, hasBadge: true, titleWidth: 335 },
  { width: 304, hasMarks: false, hasBadge: false, titleWidth: 80 },
  { width: 303, hasMarks: false, hasBadge: true, titleWidth: 179 },
  { width: 100, hasMarks: false, hasBadge: false, titleWidth: 0 },
])('a header $width wide shows what there is room for', ({ width, ...expected }) => {
  const layout = layOutHeader({ width, leadingWidth: 0, leastTitleWidth: 80, switchWidth });
  expect(layout).toMatchObject(expected);
});
