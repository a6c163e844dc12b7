/*
 * Checks the sizes that yearLayout chooses for phones, panes and large windows, and that the
 * months stay within the width.
 */
import { expect, test } from 'vitest';
import { yearLayout } from './year_layout.ts';

/**
 * Neither compact nor with lunar days, unless a case overrides it.
 */
const roomOf = (width: number, height = 700) => ({ width, height, isCompact: false, showsLunarDays: false });

// At 419 the narrow rules give two months of 197. At 420 the gap grows to 32, which leaves 210 -
// 32 = 178.
test.each([
  ['a phone', { ...roomOf(390), isCompact: true }, [2, 183, 196, 1264]],
  ['a small phone', { ...roomOf(360), isCompact: true }, [2, 168, 161, 1054]],
  ['a phone on its side', { ...roomOf(900, 300), isCompact: true }, [4, 200, 196, 652]],
  ['a narrow pane', roomOf(150), [1, 100, 161, 2068]],
  ['a pane', roomOf(419), [2, 197, 196, 1264]],
  ['a pane in which the months just fit', roomOf(420), [2, 178, 200, 1432]],
  ['a usual window', roomOf(1000), [4, 200, 200, 736]],
] as const)('%s', (_, room, [columns, monthWidth, monthHeight, yearHeight]) => {
  expect(yearLayout(room)).toMatchObject({ columns, monthWidth, monthHeight, yearHeight, isLarge: false });
});

// 1016 / 4 - 24 = 230, just above the least width of 228.
test('beside the side panel of a laptop there is room for what is on the days', () => {
  expect(yearLayout(roomOf(1280 - 264)).isLarge).toBe(true);
});

// At a height of 500 the weeks stay at 29, so the year is 784 high and scrolls.
test('a year fills a large window, unless its weeks would be too low', () => {
  expect(yearLayout(roomOf(1650, 1000))).toMatchObject({ yearHeight: 1000, isLarge: true });
  expect(yearLayout(roomOf(1650, 500)).yearHeight).toBeGreaterThan(700);
});

test('no month reaches beyond the page', () => {
  for (let width = 120; width < 2500; width += 7) {
    const { columns, monthWidth, spacing } = yearLayout(roomOf(width));
    expect(columns * (monthWidth + spacing) - spacing, `${width}`).toBeLessThanOrEqual(width);
  }
});
