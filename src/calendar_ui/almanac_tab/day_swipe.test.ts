import { expect, test } from 'vitest';
import { DaySwipe } from './day_swipe.ts';

test.each([
  ['slowly, and not far', -47, 400, 0],
  ['far enough', -48, 400, 1],
  ['to the right', 60, 400, -1],
  ['quickly', -30, 50, 1],
])('a finger that moves %s', (_, distance, milliseconds, days) => {
  const swipe = new DaySwipe();
  swipe.press(200, 0);
  swipe.moveTo(200 + distance, milliseconds);
  expect(swipe.letGo(200 + distance)).toBe(days);
});

test('a finger that scrolls turns no day', () => {
  const swipe = new DaySwipe();
  swipe.press(200, 0);
  swipe.cancel();
  expect(swipe.letGo(0)).toBe(0);
});
