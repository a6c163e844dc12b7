import { beforeEach, expect, test, vi } from 'vitest';
import { shareAtRandom } from '../../tests/harness/shared_computer.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

// The random choices are always the same here: `node scripts/run.mjs shared_runs` tries others.
test.each([2, 3])('each finds what is theirs, and nothing of the others (%i)', async seed => {
  expect(await shareAtRandom(seed, 5)).toEqual([]);
});
