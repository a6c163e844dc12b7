import { expect, test } from 'vitest';
import { DateTime } from '../../base/time/date_time.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { TodoFilter } from '../filter/todo_filter.ts';
import { TodoList } from '../store/todo_list.ts';
import { TodoTag } from '../store/todo_tag.ts';
import { type BoardColumn, buildListColumns, buildTagColumns, columnSections } from './board_columns.ts';

const lists = ['inbox', 'work'].map(id => new TodoList({ id, name: id, color: 1 }));
/**
 * The blank name is there for the title 未命名标签.
 */
const tags = ['a', 'b', 'c', ' '].map(name => new TodoTag({ id: name, name, color: 1 }));

/** Reads "1:work 2": each todo with its list, or with its tags. */
function todosOf(text: string, field: 'listId' | 'tagIds'): readonly TodoItem[] {
  return text.split(' ').map(part => {
    const [id = '', value] = part.split(':');
    return new TodoItem({ id, [field]: field === 'tagIds' ? [...(value ?? '')] : value });
  });
}

const seen = (columns: readonly BoardColumn[]) =>
  columns.map(({ title, todos }) => `${title} ${todos.map(({ id }) => id).join('')}`.trim());

test.each([
  ['all', {}, '1 2:work 3:work', ['inbox 1', 'work 23']],
  ['of a list that is gone', {}, '1:gone 2', ['inbox 2', 'work', '未分组 1']],
  ['收集箱', { quickFilterId: 'inbox' }, '1 2', ['inbox 12']],
  ['one list', { listId: 'work' }, '1:work', ['work 1']],
  ['a list that is gone', { listId: 'gone' }, '1:gone', []],
])('by list: %s', (_, filter, todos, expected) => {
  const input = { todos: todosOf(todos, 'listId'), filter: new TodoFilter(filter) };
  expect(seen(buildListColumns(input, lists))).toEqual(expected);
});

test.each([
  ['nothing has a tag', [], '1 2', ['a', 'b', 'c', '未命名标签', '无标签 12']],
  ['several tags, and one that is gone', [], '1:ab 2:x 3:b', ['a 1', 'b 13', '无标签 2']],
  ['one tag', ['a'], '1:ab 2:a', ['a 12']],
  ['one that is gone', ['x'], '1:x', ['未知标签 1']],
  ['two', ['a', 'b'], '1:ab', ['a 且 b（同时包含） 1']],
  ['three', ['a', 'b', 'c'], '1:abc', ['a 且 b 等3个（同时包含） 1']],
  ['several that are gone', ['x', 'y'], '1:xy', ['所选标签（同时包含） 1']],
])('by tag: %s', (_, tagIds, todos, expected) => {
  const input = { todos: todosOf(todos, 'tagIds'), filter: new TodoFilter({ tagIds }) };
  expect(seen(buildTagColumns(input, tags))).toEqual(expected);
});

test('sections go by date, unless the user orders by hand', () => {
  const today = DateTime.wall(2027, 3, 2);
  const todos = [
    new TodoItem({ id: 'late', start: DateTime.wall(2027, 3, 1, 9) }),
    new TodoItem({ id: 'done', isCompleted: true }),
  ];
  // Takes the start itself as the next occurrence, so `late` falls one day before `today`.
  const nextOccurrence = ({ start }: TodoItem) => ({ date: start, daysUntil: 0 });
  const titles = (isManualOrder: boolean) =>
    columnSections(todos, { isManualOrder, nextOccurrence, today }).map(
      section => section.title + section.todos.length,
    );
  expect(titles(false)).toEqual(['过期1', '已完成1']);
  expect(titles(true)).toEqual(['2']);
});
