import { expect, test } from 'vitest';
import { inTurns } from './in_turns.ts';

test('long work keeps its order and lets others have their turn', async () => {
  const items = Array.from({ length: 250 }, (_, item) => item);
  const done: number[] = [];
  let doneBefore = 0;
  setImmediate(() => {
    doneBefore = done.length;
  });
  await inTurns(items, item => done.push(item));
  expect(done).toEqual(items);
  expect([100, 200]).toContain(doneBefore);
});
