import { expect, test } from 'vitest';
import { WheelSteps } from './wheel_steps.ts';

/** What a touchpad says of two fingers that push for a moment and lift: it runs out for more than a second. */
function flick(start: number, interval: number): [delta: number, time: number][] {
  const speedAt = (time: number) =>
    time < 150 ? 4 * Math.sin((time / 300) * Math.PI) : 4 * Math.exp((150 - time) / 325);
  const moves: [number, number][] = [];
  for (let time = interval; time < 1500; time += interval)
    moves.push([speedAt(time) * interval, start + time]);
  return moves;
}

const notches = (pause: number, ...deltas: number[]) =>
  deltas.map((delta, index) => [delta, index * pause] as const);

test.each([
  ['notches of a mouse', notches(150, 100, 100, -100), [1, 1, -1]],
  ['those of a page shown larger', notches(150, 80, 80, 80), [1, 1, 1]],
  ['a flick of a touchpad', flick(0, 16), [1]],
  ['on a busy page', flick(0, 90), [1]],
  ['on a very busy page', flick(0, 160), [1]],
  ['two, the second before the first has run out', [...flick(0, 16).slice(0, 35), ...flick(560, 16)], [1, 1]],
  [
    'one back at once',
    [...flick(0, 16).slice(0, 20), ...flick(320, 16).map(([d, t]) => [-d, t] as const)],
    [1, -1],
  ],
  ['small moves long apart', notches(400, 30, 30, 30), []],
])('%s', (_, moves, steps) => {
  const wheel = new WheelSteps();
  expect(moves.map(([delta, time]) => wheel.turn(delta, time)).filter(step => step !== 0)).toEqual(steps);
});
