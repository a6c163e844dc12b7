/*
 * Drives TapFeedback with a clock set by hand and collects the length of each vibration in a list,
 * so that a swallowed tap shows as an unchanged list.
 */
import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { TapFeedback } from './tap_feedback.ts';

test('a burst of taps vibrates at most every 100 ms, counted from the last vibration', () => {
  const clock = new ManualClock(1_000_000);
  const vibrations: number[] = [];
  let isEnabled = false;
  const feedback = new TapFeedback(
    clock,
    () => isEnabled,
    milliseconds => vibrations.push(milliseconds),
  );
  feedback.hapticTap();
  expect(vibrations).toEqual([]);

  isEnabled = true;
  // Vibrates although a tap came at the same instant: one made while disabled returns before
  // lastVibration is set.
  feedback.hapticTap();
  clock.advance(50);
  feedback.hapticTap();
  expect(vibrations).toEqual([20]);
  clock.advance(50);
  feedback.hapticTap();
  expect(vibrations).toEqual([20, 20]);

  // The gap is now -3_600_000. Its absolute value passes the limit; a plain difference would
  // silence taps until the clock had caught up.
  clock.instant -= 3_600_000;
  feedback.hapticTap();
  expect(vibrations).toEqual([20, 20, 20]);
});
