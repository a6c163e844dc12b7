/*
 * Checks when a sideways finger turns a day, by distance or by speed.
 */
import { expect, test } from 'vitest';
import { DaySwipe } from './day_swipe.ts';

test.each([
  ['slowly, and not far', -47, 400, 0, 0],
  ['far enough', -48, 400, 0, 1],
  ['to the right', 60, 400, 0, -1],
  ['quickly', -30, 50, 0, 1],
  ['quickly, and then rests', -30, 50, 500, 0],
  ['as little as in a press', -3, 4, 0, 0],
])('a finger that moves %s', (_, distance, milliseconds, rest, days) => {
  // 30 pixels in 50 ms are 600 a second, enough until a rest of 500 ms voids the speed; 3 in 4 ms
  // are faster still, but only a press.
  const swipe = new DaySwipe();
  swipe.press(200, 0);
  swipe.moveTo(200 + distance, milliseconds);
  expect(swipe.letGo(200 + distance, milliseconds + rest)).toBe(days);
});

test('a finger that scrolls turns no day', () => {
  const swipe = new DaySwipe();
  swipe.press(200, 0);
  // This forgets the start, so the 200 pixels that follow count as no distance.
  swipe.cancel();
  expect(swipe.letGo(0, 50)).toBe(0);
});
