import { expect, test } from 'vitest';
import { pageLayout } from './page_layout.ts';

// The two windows of 960 by 760 differ only in the sidebar. With it, 960 - 200 = 760 is less than
// the 900 needed for a day beside, and a height of 760 is less than the 840 needed below. Without
// it, 960 is enough.
test.each([
  ['a phone', 390, 844, 200, [false, 'below']],
  ['a window lower than any phone', 400, 500, 200, [false, 'atCell']],
  ['a phone on its side, beside its rail', 788, 390, 200, [false, 'beside']],
  ['the smallest phone on its side', 512, 320, 200, [false, 'atCell']],
  ['an upright tablet', 736, 1000, 200, [false, 'below']],
  ['half a window', 736, 700, 200, [false, 'atCell']],
  ['a small window', 960, 760, 200, [true, 'atCell']],
  ['a small window without its sidebar', 960, 760, 0, [true, 'beside']],
  ['a usual window', 1216, 800, 200, [true, 'beside']],
] as const)('%s', (_, width, height, sidebarWidth, [hasSidebar, dayPlace]) => {
  expect(pageLayout({ width, height, sidebarWidth })).toEqual({ hasSidebar, dayPlace });
});

test('a hinge parts the calendar from the day', () => {
  // Without a hinge this room would get a sidebar and, at 1100 - 200 = 900, just enough width for
  // the day beside.
  const room = { width: 1100, height: 800, sidebarWidth: 200 };
  expect(pageLayout({ ...room, hinge: 'horizontal' })).toEqual({ hasSidebar: false, dayPlace: 'beside' });
  expect(pageLayout({ ...room, hinge: 'vertical' })).toEqual({ hasSidebar: false, dayPlace: 'below' });
});
