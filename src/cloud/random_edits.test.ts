import { expect, test, vi } from 'vitest';
import { syncAtRandom } from '../../tests/harness/random_sync.ts';

test('three devices hold the same in the end, whatever was lost on the way', async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  vi.spyOn(console, 'error').mockReturnValue();
  expect(await syncAtRandom(Math.floor(Math.random() * 1e6), 40)).toEqual([]);
});
