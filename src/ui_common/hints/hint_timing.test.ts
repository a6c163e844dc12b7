/*
 * Drives HintTiming on a clock that moves only when told to, so its delays can be checked to the
 * millisecond. Names stand in for controls, since controls are compared only by identity. The draw
 * callbacks keep a set of the names now showing, and joining that set also reveals two hints
 * showing at once.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { HintTiming } from './hint_timing.ts';

function setUp() {
  const clock = new ManualClock(0);
  const timing = new HintTiming(clock);
  const shown = new Set<string>();
  const draw = (name: string) => (isShown: boolean) => {
    if (isShown) shown.add(name);
    else shown.delete(name);
  };
  /** Names the hints that show after so many milliseconds. */
  const after = (milliseconds: number) => {
    clock.advance(milliseconds);
    return [...shown].join();
  };
  return { timing, draw, after };
}

test('the first hint takes a while, the next one comes soon, and there is one at a time', () => {
  const { timing, draw, after } = setUp();
  timing.rest('back', draw('back'));
  expect([after(499), after(1)]).toEqual(['', 'back']);
  timing.rest('forward', draw('forward'));
  // Resting on 'forward' ends 'back' immediately, hence the empty string at 0 ms. A hint has just
  // shown, so the wait is 100 ms instead of 500.
  expect([after(0), after(100)]).toEqual(['', 'forward']);
  // The focus leaves the first control only now, and must not take the new hint away.
  timing.end('back');
  expect(after(0)).toBe('forward');

  timing.end('forward');
  // After these 800 ms the short wait is forgotten, so 499 ms on 'back' show nothing.
  expect(after(800)).toBe('');
  timing.rest('back', draw('back'));
  expect(after(499)).toBe('');
  timing.end('back');
  expect(after(10_000)).toBe('');
});

test('a long press shows it until some time after the finger has gone, a tap does not', () => {
  const { timing, draw, after } = setUp();
  timing.press('back', draw('back'));
  expect(after(699)).toBe('');
  timing.release('back');
  expect(after(10_000)).toBe('');

  timing.press('back', draw('back'));
  // The press counts as a rest after 700 ms, and the usual 500 follow: 1,200 in all. No timer runs
  // while the finger stays down, so the hint outlasts the next minute.
  expect([after(1_199), after(1), after(60_000)]).toEqual(['', 'back', 'back']);
  timing.release('back');
  expect([after(3_999), after(1)]).toEqual(['back', '']);
});
