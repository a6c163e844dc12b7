/*
 * Checks the speed inside, beyond and between the edge zones of a list.
 */
import { expect, test } from 'vitest';
import { edgeSpeed } from './edge_speed.ts';

/**
 * With 600 pixels between the edges, a zone is 56 deep: 672 lies 28 inside, which gives half of
 * 600.
 */
const list = { start: 100, end: 700 };

test.each([
  ['in the middle', 400, 300, 0],
  ['half way into the edge', 672, 300, 300],
  ['beyond the edge', 900, 300, 600],
  ['above the list', 20, 300, -600],
  ['picked up near the edge and moved away from it', 690, 695, 0],
  ['picked up near the edge and moved a little further', 693, 686, 75],
])('%s', (_, place, pickedUpAt, speed) => {
  expect(edgeSpeed(place, pickedUpAt, list)).toBe(speed);
});
