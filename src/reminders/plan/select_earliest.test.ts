/*
 * Checks on one small list that the selection orders by time, keeps one item for each key and
 * honours the limit, zero included.
 */
import { expect, test } from 'vitest';
import { selectEarliestUnique } from './select_earliest.ts';

test('gives the earliest in order, one for each key', () => {
  const item = (key: string, time: number) => ({ key, time });
  const items = [
    item('a', 3),
    item('b', 1),
    item('a', 2),
    item('c', 2),
    item('b', 1),
    item('d', 5),
    item('e', 4),
  ];
  const select = (limit: number) =>
    selectEarliestUnique(items, ({ key }) => key, limit).map(({ key, time }) => `${key}${time}`);
  expect(select(10)).toEqual(['b1', 'a2', 'c2', 'e4', 'd5']);
  // The four smallest times, 1, 1, 2 and 2, cover only b, a and c, so the search has to widen
  // before it reaches e4.
  expect(select(4)).toEqual(['b1', 'a2', 'c2', 'e4']);
  expect(select(0)).toEqual([]);
});
