/*
 * Places a menu at a control of 40 by 40 pixels on a screen of 360 by 700. A row lists just the
 * results that matter to it, as `toMatchObject` ignores other properties.
 */
import { expect, test } from 'vitest';
import { anchoredMenuLayout } from './anchored_menu_layout.ts';

const phone = { left: 0, top: 0, right: 360, bottom: 700 };
const button = (left: number, top: number) => ({ left, top, right: left + 40, bottom: top + 40 });

// A control at top 550 ends at 590, which leaves 700 - 590 - 4 - 8 = 98 below, less than the
// default 102, so the menu opens upwards.
test.each([
  ['ends with its control', button(200, 100), {}, { left: 56, width: 184, top: 144 }],
  ['stays within the right edge', button(316, 100), { alignStart: true }, { left: 168 }],
  ['stays within the left edge', button(4, 100), {}, { left: 8 }],
  ['stands beside its control', button(100, 100), { isBeside: true }, { left: 144, top: 100 }],
  ['stands on the other side', button(300, 100), { isBeside: true }, { left: 112, top: 100 }],
  ['has room on neither side', button(160, 100), { isBeside: true }, { left: 16, top: 144 }],
  ['opens downwards without a greatest height', button(200, 620), {}, { top: 664, opensUpwards: false }],
  [
    'opens upwards where not even two entries fit below',
    button(200, 550),
    { maxHeight: 380 },
    { top: 546, opensUpwards: true, maxHeight: 380 },
  ],
  ['is no higher than the room', button(200, 500), { maxHeight: 380 }, { top: 544, maxHeight: 148 }],
])('a menu %s', (_, control, options, layout) => {
  expect(anchoredMenuLayout(control, phone, options)).toMatchObject(layout);
});

test('a narrow window makes the menu narrow', () => {
  // The margins leave 150 - 16 = 134. The wanted left, 140 - 134 = 6, is raised to 8.
  const screen = { ...phone, right: 150 };
  expect(anchoredMenuLayout(button(100, 100), screen)).toMatchObject({ left: 8, width: 134 });
});
