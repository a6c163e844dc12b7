/*
 * Checks lengths in words: parts that are zero are left out, and fractions of a second are cut
 * off, not rounded.
 */
import { expect, test } from 'vitest';
import { microsPerHour, microsPerSecond } from '../../base/time/duration.ts';
import { formatDurationText } from './durations.ts';

test.each([
  [24 * microsPerHour, '1 天'],
  [26 * microsPerHour, '1 天 2 小时'],
  [3661 * microsPerSecond, '1 小时 1 分钟 1 秒'],
  [59.5 * microsPerSecond, '59 秒'],
  [0.4 * microsPerSecond, '不到 1 秒'],
])('%i microseconds are %s', (duration, text) => {
  expect(formatDurationText(duration)).toBe(text);
});
