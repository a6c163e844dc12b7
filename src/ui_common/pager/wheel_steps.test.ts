import { expect, test } from 'vitest';
import { WheelSteps } from './wheel_steps.ts';

test.each([
  ['notches of a mouse', [100, 100, -100], 150, [1, 1, -1]],
  ['a touchpad that runs out', [40, 70, 90, 80, 60, 30], 16, [0, 1, 0, 0, 0, 0]],
  ['small moves long apart', [60, 60, 60], 400, [0, 0, 0]],
])('%s', (_, deltas, pause, steps) => {
  const wheel = new WheelSteps();
  expect(deltas.map((delta, index) => wheel.turn(delta, index * pause))).toEqual(steps);
});
