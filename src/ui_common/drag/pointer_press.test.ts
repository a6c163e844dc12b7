/*
 * Plays movements and rests against a PointerPress and compares what its gesture was told, in
 * order, with an expected string. The gesture from the helper writes its calls to a list that is
 * shared by the tests and emptied before each. The clock is shared as well but runs on from test
 * to test, so only the time that passes after a press matters.
 */
import { beforeEach, expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { type Gesture, PointerPress } from './pointer_press.ts';

const clock = new ManualClock(0);
let told: string[] = [];
beforeEach(() => {
  told = [];
});

function press(pointer: 'mouse' | 'finger', rests: Partial<Gesture>): PointerPress {
  const gesture = {
    ...rests,
    // These follow the spread, so `rests` can set the timing but not replace what is recorded.
    begin: () => told.push('begin'),
    move: ({ left }: { left: number }) => told.push(`${left}`),
    end: () => told.push('end'),
    cancel: () => told.push('cancel'),
  };
  const start = { left: 0, top: 0 };
  return new PointerPress({ gesture, start, isMouse: pointer === 'mouse', clock, onBegin: () => {} });
}

const soon = { rest: 500, readyAfter: 100 };
/**
 * Without `readyAfter`, the whole `rest` counts: after 100 ms a movement of 18, beyond the mouse's
 * slip of 16, calls the press off and stops its timers.
 */
const late = { rest: 500, mouseRests: true };

test.each([
  { name: 'a mouse that slips has only pressed', pointer: 'mouse', way: [12], expected: '' },
  { name: 'a mouse begins by moving', pointer: 'mouse', way: [12, 18], expected: 'begin 18 end' },
  { name: 'a finger that moves at once scrolls', pointer: 'finger', way: [12, 'rest', 40], expected: '' },
  { name: 'a finger that rests takes hold', pointer: 'finger', way: [3, 'rest', 6], expected: 'begin end' },
  { name: 'and then moves', pointer: 'finger', way: ['rest', 6, 12, 5], expected: 'begin 12 5 end' },
  { name: 'a handle follows at once', pointer: 'finger', rests: {}, way: [2, 3], expected: 'begin 2 3 end' },
  {
    name: 'a short rest makes ready',
    pointer: 'finger',
    rests: soon,
    way: ['wait', 12],
    expected: 'begin 12 end',
  },
  { name: 'but takes no click', pointer: 'finger', rests: soon, way: ['wait', 3], expected: '' },
  {
    name: 'a mouse that has to rest',
    pointer: 'mouse',
    rests: late,
    way: ['wait', 18, 'rest'],
    expected: '',
  },
  { name: 'and has', pointer: 'mouse', rests: late, way: ['rest', 18], expected: 'begin 18 end' },
] as const)('$name', ({ pointer, way, expected, ...others }) => {
  // An empty `rests` is not the same as none: it leaves `rest` undefined, which makes a handle
  // that follows from 1 pixel on.
  const pressed = press(pointer, 'rests' in others ? others.rests : { rest: 500 });
  for (const step of way) {
    if (step === 'rest') clock.advance(500);
    else if (step === 'wait') clock.advance(100);
    else pressed.moveTo({ left: step, top: 0 });
  }
  pressed.letGo();
  expect(told.join(' ')).toBe(expected);
});

test('what was called off hears nothing more', () => {
  const pressed = press('finger', { rest: 500 });
  clock.advance(500);
  pressed.cancel();
  pressed.moveTo({ left: 50, top: 0 });
  pressed.letGo();
  expect(told).toEqual(['begin', 'cancel']);

  // Called off before it began, a press stops its timers and tells the gesture nothing, not even
  // `cancel`.
  press('finger', { rest: 500 }).cancel();
  clock.advance(500);
  expect(told).toHaveLength(2);
});
