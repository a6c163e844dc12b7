/*
 * Takes a Press through movements and rests on a manual clock, then lets go and compares the calls
 * that its gesture received with an expected string. The helper's gesture adds them to one list,
 * which is emptied before each test. A row that expects an empty string is a press that never
 * became a gesture.
 */
import { beforeEach, expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { Press } from './press.ts';

const clock = new ManualClock(0);
let told: string[] = [];
beforeEach(() => {
  told = [];
});

function press(pointer: 'mouse' | 'finger', rest: number | undefined): Press {
  const gesture = {
    rest,
    begin: () => told.push('begin'),
    move: ({ left }: { left: number }) => told.push(`${left}`),
    end: () => told.push('end'),
    cancel: () => told.push('cancel'),
  };
  const start = { left: 0, top: 0 };
  return new Press({ gesture, start, isMouse: pointer === 'mouse', clock, onBegin: () => {} });
}

test.each([
  { name: 'a mouse that trembles has only pressed', pointer: 'mouse', way: [9], expected: '' },
  { name: 'a mouse begins by moving', pointer: 'mouse', way: [6, 12], expected: 'begin 12 end' },
  { name: 'a finger that moves at once scrolls', pointer: 'finger', way: [12, 'rest', 40], expected: '' },
  { name: 'a finger that rests takes hold', pointer: 'finger', way: [3, 'rest', 6], expected: 'begin end' },
  { name: 'and then moves', pointer: 'finger', way: ['rest', 6, 12, 5], expected: 'begin 12 5 end' },
  { name: 'a handle follows at once', pointer: 'finger', rest: null, way: [2, 3], expected: 'begin 2 3 end' },
] as const)('$name', ({ pointer, way, expected, ...others }) => {
  // Only the presence of `rest` in a row counts, not its value: `null` there leads to undefined, a
  // handle.
  const pressed = press(pointer, 'rest' in others ? undefined : 500);
  for (const step of way) {
    if (step === 'rest') clock.advance(500);
    else pressed.moveTo({ left: step, top: 0 });
  }
  pressed.letGo();
  expect(told.join(' ')).toBe(expected);
});

test('what was called off hears nothing more', () => {
  const pressed = press('finger', 500);
  clock.advance(500);
  // From here on the press is over, so the movement is ignored and letting go adds no `end` after
  // `cancel`.
  pressed.cancel();
  pressed.moveTo({ left: 50, top: 0 });
  pressed.letGo();
  expect(told).toEqual(['begin', 'cancel']);

  press('finger', 500).cancel();
  clock.advance(500);
  expect(told).toHaveLength(2);
});
