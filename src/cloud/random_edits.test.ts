import { beforeEach, expect, test, vi } from 'vitest';
import { syncAtRandom } from '../../tests/harness/random_sync.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});

// The random choices are always the same here: `node scripts/run.mjs cloud_runs` tries others.
test('three devices hold the same in the end, whatever was lost on the way', async () => {
  expect(await syncAtRandom(1, 40)).toEqual([]);
});

test('also where devices leave the account and return to it', async () => {
  expect(await syncAtRandom(1, 40, { signsOut: true })).toEqual([]);
});

test.each([1, 2, 3])('also of lists and tags, and what todos have of them (%i)', async seed => {
  expect(await syncAtRandom(seed, 40, { about: 'labels' })).toEqual([]);
});

test.each(['calendars', 'events', 'notes', 'trackers', 'shifts', 'courses'])('also of %s', async about => {
  expect(await syncAtRandom(1, 30, { about })).toEqual([]);
});
