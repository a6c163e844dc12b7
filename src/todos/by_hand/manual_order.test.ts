import { expect, test } from 'vitest';
import { manualOrder } from './manual_order.ts';

/** "甲1 乙2": the todos as they stand, each with its stored place. */
function orderAfter(all: string, moved: string): { order: string; writes: number } {
  const todos = all.split(' ').map(text => ({ id: text.slice(0, 1), sortOrder: Number(text.slice(1)) }));
  const places = manualOrder(todos, [...moved]);
  const order = todos
    .map(({ id, sortOrder }) => ({ id, place: places.get(id) ?? sortOrder }))
    .sort((a, b) => a.place - b.place)
    .map(({ id }) => id)
    .join('');
  return { order, writes: places.size };
}

test.each([
  ['the others of a search stay where they are', '甲1 乙2 丙3 丁4 戊5', '丁乙', '甲丁丙乙戊', 2],
  ['the first time all get places of their own', '甲0 乙0 丙0', '丙甲乙', '丙甲乙', 2],
  ['a new todo takes the place before the first', '新0 甲0 乙1 丙2', '乙甲', '新乙甲丙', 3],
  ['what is gone or done is passed over', '甲1 乙2', '无乙甲', '乙甲', 2],
  ['nothing has moved', '甲1 乙2 丙3', '甲丙', '甲乙丙', 0],
])('%s', (_, all, moved, order, writes) => {
  expect(orderAfter(all, moved)).toEqual({ order, writes });
});
