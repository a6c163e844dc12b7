/*
 * Checks the compact limits just below and at their thresholds, then follows literal window
 * segments into a split and on to the pane for a dialog.
 */
import { expect, test } from 'vitest';
import { dialogPaneOf, hingeSplitOf, isCompactScreen, isSideBySideSplit } from './screen_layout.ts';

test.each([
  { width: 599.9, height: 1000, compact: true },
  { width: 600, height: 479.9, compact: true },
  { width: 600, height: 480, compact: false },
])('$width × $height is compact: $compact', ({ width, height, compact }) => {
  expect(isCompactScreen(width, height)).toBe(compact);
});

const left = { left: 0, top: 0, right: 1000, bottom: 800 };
const right = { left: 1040, top: 0, right: 2080, bottom: 800 };
const upper = { left: 0, top: 0, right: 600, bottom: 400 };
const lower = { left: 0, top: 400, right: 600, bottom: 800 };

test('a hinge splits the window, and a dialog opens on the pane of its control', () => {
  expect(hingeSplitOf([left])).toBeNull();
  // The right edge 1000 lies before the left edge 1040, which makes the axis horizontal.
  const sideBySide = hingeSplitOf([left, right]);
  expect(sideBySide).toEqual({ axis: 'horizontal', firstPane: left, secondPane: right });
  const stacked = hingeSplitOf([upper, lower]);
  expect(stacked?.axis).toBe('vertical');
  expect([sideBySide, stacked, null].map(isSideBySideSplit)).toEqual([true, false, false]);

  // Its edges add up to 2300, beyond 2 * 1040, hence the right pane. Between stacked panes 100 +
  // 140 stays under 2 * 400, hence the upper one.
  const button = { left: 1100, top: 100, right: 1200, bottom: 140 };
  expect(sideBySide && dialogPaneOf(sideBySide, button)).toBe(right);
  expect(stacked && dialogPaneOf(stacked, button)).toBe(upper);
});
