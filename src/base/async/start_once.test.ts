import { expect, test } from 'vitest';
import { StartOnce } from './start_once.ts';

test('callers share one start; after a failed one the next call tries again', async () => {
  let starts = 0;
  const store = new StartOnce(async () => {
    starts++;
    if (starts === 1) throw new Error('database is locked');
    return starts;
  });
  const failed = await Promise.allSettled([store.run(), store.run()]);
  expect(failed.map(outcome => outcome.status)).toEqual(['rejected', 'rejected']);
  expect(await Promise.all([store.run(), store.run()])).toEqual([2, 2]);
  expect(await store.run()).toBe(2);
});
