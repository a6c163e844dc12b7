/*
 * Plays one swipe per case and checks where the row rests and whether it went all the way.
 */
import { expect, test } from 'vitest';
import { SwipeGesture } from './swipe_cell.ts';

/**
 * The row opens beyond half the actions' width, −65 or 100, and a full swipe lies beyond −270,
 * 0.75 × 360.
 */
const size = { width: 360, startActions: 200, endActions: 130 };

test.each([
  ['far enough it stays open', [[-80, 0]], 50, -130, false],
  ['to the other side too', [[150, 5]], 50, 200, false],
  ['a little, and it closes', [[-40, 0]], 50, 0, false],
  [
    'all the way does the first thing',
    [
      [-100, 0],
      [-300, 0],
    ],
    50,
    0,
    true,
  ],
  [
    'up and down the page scrolls',
    [
      [-12, 30],
      [-200, 60],
    ],
    50,
    0,
    false,
  ],
  ['after a rest the row is picked up', [[-200, 0]], 500, 0, false],
])('%s', (_, moves, time, offset, isFull) => {
  const gesture = new SwipeGesture();
  gesture.begin({ left: 300, top: 100 }, 0);
  // Moves count from the starting point, not from each other. A mostly vertical one drops the
  // press, so the −200 after it moves nothing.
  for (const [x = 0, y = 0] of moves) gesture.moveTo({ left: 300 + x, top: 100 + y }, time, size);
  // `end` must run first, as it sets the resting offset.
  expect([gesture.end(size), gesture.offset]).toEqual([isFull, offset]);
});
