/*
 * Checks how much room the navigation gets and how its stored width is read, clamped and written.
 */
import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { mostNavigationWidthIn, NavigationWidthState } from './navigation_width.ts';

// The first row is 1040 - max(320 + 460, 420 + 400) = 220. The last would come to 1240 and is
// capped at 360.
test.each([
  { availableWidth: 1040, listWidth: 420, isCompact: false, most: 220 },
  { availableWidth: 1039, listWidth: 420, isCompact: false, most: 219 },
  { availableWidth: 800, listWidth: 100, isCompact: false, most: 140 },
  { availableWidth: 800, listWidth: 100, isCompact: true, most: 200 },
  { availableWidth: 2000, listWidth: 300, isCompact: false, most: 360 },
])('beside a list of $listWidth in $availableWidth there is room for $most', ({ most, ...room }) => {
  expect(mostNavigationWidthIn(room)).toBe(most);
});

test('the width is that of last time, within its limits', async () => {
  await using device = await createTestDevice();
  const widthOf = (widthKey: string) =>
    new NavigationWidthState({ preferences: device.preferences, widthKey });
  await device.preferences.write({ wide: 500, narrow: 100 });
  expect(['none', 'wide', 'narrow'].map(key => widthOf(key).width)).toEqual([220, 360, 180]);

  // keep returns no promise, so the test polls, with a new state each time, until one reads 300.
  const panel = widthOf('none');
  panel.resize(300);
  panel.keep();
  await expect.poll(() => widthOf('none').width).toBe(300);
});
