import { expect, test } from 'vitest';
import { placeAtIcon } from './place_at_icon.ts';

const size = { width: 360, height: 660 };
/** A screen with a panel 30 high at the top, and one 50 wide at the left. */
const screen = { availLeft: 50, availTop: 30, availWidth: 1870, availHeight: 1050 };

test.each([
  ['below an icon at the top', { x: 1000, y: 22 }, { left: 820, top: 38 }],
  ['whole on the screen at its corner', { x: 1910, y: 22 }, { left: 1552, top: 38 }],
  ['above one at the bottom', { x: 1000, y: 1070 }, { left: 820, top: 402 }],
  ['beside one at the side', { x: 25, y: 500 }, { left: 58, top: 170 }],
  ['at the upper right where nobody tells the place', null, { left: 1552, top: 38 }],
])('the small calendar opens %s', (_, icon, place) => {
  expect(placeAtIcon(icon, size, screen)).toEqual(place);
});
