import { expect, test } from 'vitest';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { openTodos } from '../changes/fixtures/test_todos.ts';
import { selectTodos } from './select_todos.ts';
import { TodoFilter } from './todo_filter.ts';

const now = DateTime.wall(2025, 6, 18, 9);
/**
 * Ten daily occurrences from 9 June put the last one on 18 June, which is today. With that one
 * done as well, "all days done" has no next occurrence: "plan" omits it, while "all" still lists
 * it at the end.
 */
const habit = { start: now.addDays(-9), recurrence: new RecurrenceRule({ frequency: 'daily', count: 10 }) };

const todos = [
  new TodoItem({ id: 'late', start: now.addDays(-1), listId: 'work', tagIds: ['a'] }),
  new TodoItem({ id: 'habit', ...habit, tagIds: ['b', 'a'] }),
  new TodoItem({ id: 'all days done', ...habit, repeatOffsetDate: now }),
  new TodoItem({ id: 'tomorrow', start: now.addDays(1), star: true, description: '带上 Passport (旧)' }),
  new TodoItem({ id: 'some day', checklist: [new TodoChecklistItem({ content: '办 PASSPORT' })] }),
  new TodoItem({ id: 'done', isCompleted: true, star: true, completedAt: now.addDays(-1) }),
  new TodoItem({ id: 'done later', isCompleted: true, listId: 'work', completedAt: now }),
];

test.each<[ConstructorParameters<typeof TodoFilter>[0], string, string]>([
  [{ quickFilterId: 'today' }, '', 'habit,late'],
  [{ quickFilterId: 'plan' }, '', 'habit,late,tomorrow'],
  [{ quickFilterId: 'star' }, '', 'tomorrow'],
  [{ quickFilterId: 'all' }, '  ', 'habit,late,tomorrow,some day,all days done'],
  [{ quickFilterId: 'unknown' }, '', 'habit,late,tomorrow,some day,all days done'],
  [{ quickFilterId: 'completed' }, '', 'done later,done'],
  [{ quickFilterId: 'inbox' }, '', 'habit,tomorrow,some day,all days done,done'],
  [{ listId: 'inbox' }, '', 'habit,tomorrow,some day,all days done'],
  [{ listId: 'work' }, '', 'late'],
  [{ tagIds: ['a', 'b'], matchMode: 'all' }, '', 'habit'],
  [{ tagIds: ['b', 'a'], matchMode: 'any' }, '', 'habit,late'],
  [{}, 'passport', 'tomorrow,some day'],
  [{}, ' passport (旧) ', 'tomorrow'],
  [{ listId: 'work' }, 'passport', ''],
])('%j with "%s" shows %s', async (filter, keyword, expected) => {
  await using device = await createTestDevice({ now });
  const store = (await openTodos(device)).todos;
  await store.change(edit => {
    for (const todo of todos) edit.addTodo(todo);
  });
  // Splitting an empty string gives one empty id, which has to go before the comparison with an
  // empty selection.
  expect(selectTodos(store, new TodoFilter(filter), keyword).map(({ id }) => id)).toEqual(
    expected.split(',').filter(id => id !== ''),
  );
});
