/*
 * Pins down how pixels are shared among segments that want too much, and where the mark lies at
 * whole and in-between positions. The cases are plain numbers, so nothing is measured or drawn.
 */
import { expect, test } from 'vitest';
import { distributeSegmentWidths, markPlace } from './segment_widths.ts';

test.each([
  { widths: [100, 20], available: 60, floor: 28, shared: [32, 28] },
  { widths: [60, 90, 40], available: 130, floor: 25, shared: [42, 56, 32] },
  { widths: [100, 20], available: 40, floor: 28, shared: [20, 20] },
  { widths: [100, 20], available: 120, floor: 28, shared: [100, 20] },
  { widths: [100, 20], available: 0, floor: 28, shared: [0, 0] },
  { widths: [], available: 60, floor: 28, shared: [] },
])('$widths share $available pixels as $shared', ({ widths, available, floor, shared }) => {
  // In the second case each segment gets the floor of 25, and the other 55 pixels follow the
  // excesses 35, 65 and 15, which gives 41.7, 56.1 and 32.2.
  const found = distributeSegmentWidths(widths, available, floor);
  expect(found.map(width => Math.round(width))).toEqual(shared);
});

test('the mark glides from one segment to the next and takes on its width', () => {
  const widths = [40, 80, 80];
  expect(markPlace(widths, 0)).toEqual({ start: 0, width: 0.2 });
  expect(markPlace(widths, 0.5)).toEqual({ start: 0.1, width: 0.3 });
  expect(markPlace(widths, 2)).toEqual({ start: 0.6, width: 0.4 });
});
