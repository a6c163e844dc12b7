import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { seriesContext } from '../../events/series/fixtures/series.ts';
import { NextOccurrences } from '../changes/next_occurrences.ts';
import { sortTodos } from '../store/compare_todos.ts';
import { atHandPlace } from '../store/hand_place.ts';
import { manualOrder } from './manual_order.ts';

const now = DateTime.wall(2025, 6, 18, 9);
const { of: next } = new NextOccurrences(seriesContext, new ManualClock(now.instant));
const titles = (todos: readonly TodoItem[]) => todos.map(({ id }) => id).join('');

/** Reads "甲1 乙2": the todos as they stand, each with the number that an earlier version has stored. */
function read(all: string): readonly TodoItem[] {
  return all.split(' ').map((text, place) => {
    const [id = '', sortOrder] = [text.slice(0, 1), Number(text.slice(1))];
    return new TodoItem({ id, sortOrder, createdAt: now.add(-place * 1e6) });
  });
}

/** Drags a todo. The text names it first, then those among which it was put, in their new order. */
function drag(todos: readonly TodoItem[], [id = '', ...order]: string, isNarrowed = false) {
  const places = manualOrder(todos, { id, order, isNarrowed }, next);
  const moved = todos.map(todo => {
    const place = places.get(todo.id);
    return place ? TodoItem.fromJson(todo.copyWith(atHandPlace(place)).toJson()) : todo;
  });
  return { todos: sortTodos(moved, next, true), writes: places.size };
}

test.each([
  ['among those that were never moved', '甲0 乙0 丙0 丁0', '丁甲丁乙丙', '甲丁乙丙'],
  ['to the beginning', '甲0 乙0 丙0', '丙丙甲乙', '丙甲乙'],
  ['to the end', '甲0 乙0 丙0', '甲乙丙甲', '乙丙甲'],
  ['between two numbers without room', '甲1 乙2 丙3 丁4', '丁甲丁乙丙', '甲丁乙丙'],
  ['in a group, with others between', '甲0 乙0 丙0 丁0 戊0', '戊乙戊丁', '甲乙丙戊丁'],
])('one todo alone is written when it goes %s', (_, all, order, expected) => {
  const { todos, writes } = drag(read(all), order);
  expect([titles(todos), writes]).toEqual([expected, 1]);
});

// In the first case only 乙 and 丁 are shown, and 丁 goes from index 1 to 0. Being one step apart,
// they swap places across 丙, which takes two writes. The other cases end early: 无 is not found,
// and 丙 has index 1 before and after.
test.each([
  [
    'changes places with its neighbour across what a tag hides',
    '甲1 乙2 丙3 丁4 戊5',
    '丁丁乙',
    '甲丁丙乙戊',
    2,
  ],
  ['that is gone or done is passed over', '甲1 乙2', '无无乙甲', '甲乙', 0],
  ['stays where it was', '甲1 乙2 丙3', '丙甲丙', '甲乙丙', 0],
])('a todo %s', (_, all, order, expected, writes) => {
  const dragged = drag(read(all), order, true);
  expect([titles(dragged.todos), dragged.writes]).toEqual([expected, writes]);
});

test('one drag after the other, in any direction', () => {
  let todos = read([...'甲乙丙丁戊己'].map(id => `${id}0`).join(' '));
  // `from` runs through 0 to 5 while `to` runs 2, 1, 0, 5, 4, 3, so both directions occur, and in
  // turns 1 and 4 of every six nothing moves. Each turn builds on the places stored by the former
  // ones, so steps that are halved again and again must still tell neighbours apart.
  for (let turn = 0; turn < 200; turn++) {
    const order = titles(todos);
    const [from, to] = [(turn * 7) % 6, (turn * 5 + 2) % 6];
    const id = order[from] ?? '';
    const others = order.replace(id, '');
    const expected = others.slice(0, to) + id + others.slice(to);
    todos = drag(todos, id + expected).todos;
    expect(titles(todos)).toBe(expected);
  }
});

test('a number from an earlier version holds', () => {
  const { todos } = drag(read('甲0 乙0 丙0'), '丙甲丙乙');
  // The drag alone gives 甲丙乙. A number set afterwards has to outweigh the place by hand, which
  // moves 丙 behind 乙.
  const numbered = todos.map(todo => (todo.id === '丙' ? todo.copyWith({ sortOrder: 1 }) : todo));
  expect(titles(sortTodos(numbered, next, true))).toBe('甲乙丙');
});
