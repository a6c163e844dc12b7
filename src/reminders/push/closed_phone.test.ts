/*
 * Sends a closed phone on random flights and expects an empty list back.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { flyAtRandom } from '../../../tests/harness/random_flights.ts';

beforeEach(() => {
  // Keeps console.info lines of the run out of the test output.
  vi.spyOn(console, 'info').mockReturnValue();
});

test('what has a time is heard once, and in time, on a closed phone that flies', async () => {
  // `node scripts/run.mjs reminder_runs` has many more.
  expect(await flyAtRandom(1003, 4)).toEqual([]);
});
