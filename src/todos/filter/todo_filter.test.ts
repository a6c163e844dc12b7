/*
 * Checks the way of a filter into its stored text and back, the other texts that can still be
 * read, and the presses that change a filter.
 */
import { expect, test } from 'vitest';
import { decodeTodoFilter, encodeTodoFilter } from './filter_text.ts';
import { applyTodoFilterSelection, TodoFilter } from './todo_filter.ts';

const everything = { quickFilterId: 'all', listId: null, tagIds: [] };

test.each([
  ['today|L:abc|T:t1,t2', { quickFilterId: 'today', listId: 'abc', tagIds: ['t1', 't2'] }],
  ['all', everything],
])('%s is read as it was written', (text, filter) => {
  expect(encodeTodoFilter(new TodoFilter(filter))).toBe(text);
  expect(decodeTodoFilter(text)).toEqual(filter);
});

// In the long case the last list wins, the tags of both parts are joined and the unmarked "?" is
// ignored.
test.each([
  ['quick/star', { ...everything, quickFilterId: 'star' }],
  ['list/work', { ...everything, listId: 'work' }],
  ['tag/t1', { ...everything, tagIds: ['t1'] }],
  ['today|T:t1|L:old|T:t2,|L:new|?', { quickFilterId: 'today', listId: 'new', tagIds: ['t1', 't2'] }],
  ['all|T:', everything],
])('%s, as earlier versions wrote it, is read too', (text, filter) => {
  expect(new TodoFilter({ ...decodeTodoFilter(text) })).toEqual(new TodoFilter(filter));
});

test.each(['', 'quick/star/x', 'note/1'])('"%s" says nothing', text => {
  expect(decodeTodoFilter(text)).toBeNull();
});

test('a press chooses, or takes back what was chosen', () => {
  // Each press starts from the filter that the one before left. The expected text joins quick
  // filter, list and tags; a null list leaves an empty place, as in "star,,a,b".
  const pressed = [
    ['quick', 'star', false, 'star,,a,b'],
    ['list', 'work', false, 'star,work,a,b'],
    ['list', 'home', false, 'star,home,a,b'],
    ['list', 'home', false, 'star,,a,b'],
    ['tag', 'c', true, 'star,,a,b,c'],
    ['tag', 'a', true, 'star,,b,c'],
    ['tag', 'b', false, 'star,,b'],
    ['tag', 'b', false, 'star,'],
  ] as const;
  let filter = new TodoFilter({ tagIds: ['a', '', 'b', 'a'] });
  for (const [kind, id, multiple, expected] of pressed) {
    filter = applyTodoFilterSelection(filter, kind, id, { multiple });
    expect([filter.quickFilterId, filter.listId, ...filter.tagIds].join()).toBe(expected);
  }
});
