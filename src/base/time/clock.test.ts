import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { SystemClock } from './clock.ts';

const day = 86_400_000;

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('waits for more than a month', () => {
  const calls: string[] = [];
  const clock = new SystemClock();
  clock.after(60 * day, () => calls.push('kept'));
  const cancel = clock.after(60 * day, () => calls.push('canceled'));
  vi.advanceTimersByTime(59 * day);
  expect(calls).toEqual([]);
  cancel();
  vi.advanceTimersByTime(day);
  expect(calls).toEqual(['kept']);
});
