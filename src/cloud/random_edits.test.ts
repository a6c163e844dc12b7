import { beforeEach, expect, test, vi } from 'vitest';
import { syncAtRandom } from '../../tests/harness/random_sync.ts';

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
});
const anySeed = () => Math.floor(Math.random() * 1e6);

test('three devices hold the same in the end, whatever was lost on the way', async () => {
  expect(await syncAtRandom(anySeed(), 40)).toEqual([]);
});

test.each([1, 2, 3])('also of lists and tags, and what todos have of them (%i)', async () => {
  expect(await syncAtRandom(anySeed(), 40, { withLabels: true })).toEqual([]);
});
