import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { seriesContext } from '../../events/series/fixtures/series.ts';
import { NextOccurrences } from '../changes/next_occurrences.ts';
import {
  groupTodosByDate,
  groupTodosByList,
  groupTodosByPriority,
  groupTodosByTag,
  type TodoGroup,
} from './group_todos.ts';
import { TodoList } from './todo_list.ts';
import { TodoTag } from './todo_tag.ts';

const now = DateTime.wall(2025, 6, 18, 9);
/**
 * The function is taken off its object, so it has to work without `this`.
 */
const { of } = new NextOccurrences(seriesContext, new ManualClock(now.instant));

/** Writes groups as "date:1 今天: run,swim". */
function textsOf(groups: readonly TodoGroup[]): readonly string[] {
  // The ids are an array inside a template, which joins them with commas and no spaces. An empty
  // group ends after the colon and space.
  return groups.map(({ key, label, todos }) => `${key} ${label}: ${todos.map(({ id }) => id)}`);
}

test('by date, where a habit stands at its next open day', () => {
  // By its start nine days ago a habit would be overdue. With yesterday as repeatOffsetDate it is
  // expected today, with today as repeatOffsetDate on a later day.
  const habit = { start: now.addDays(-9), recurrence: new RecurrenceRule({ frequency: 'daily' }) };
  const todos = [
    new TodoItem({ id: 'late', start: now.addDays(-1) }),
    new TodoItem({ id: 'morning', start: now.date }),
    new TodoItem({ id: 'habit', ...habit, repeatOffsetDate: now.addDays(-1) }),
    new TodoItem({ id: 'done habit', ...habit, repeatOffsetDate: now }),
    new TodoItem({ id: 'some day' }),
    new TodoItem({ id: 'done', start: now.addDays(-1), isCompleted: true }),
  ];
  expect(textsOf(groupTodosByDate(todos, of, now.date))).toEqual([
    'date:0 过期: late',
    'date:1 今天: morning,habit',
    'date:2 计划: done habit',
    'date:3 未计划: some day',
    'done 已完成: done',
  ]);
  expect(textsOf(groupTodosByDate(todos.slice(1, 2), of, now.date))).toEqual(['date:1 今天: morning']);
});

test('by priority, also those without todos', () => {
  expect(textsOf(groupTodosByPriority([new TodoItem({ id: 'tax', priority: 'high' })]))).toEqual([
    'priority:0 高优先级: tax',
    'priority:1 中优先级: ',
    'priority:2 低优先级: ',
    'priority:3 无优先级: ',
  ]);
});

test('by list and by tag, with the rest at the end', () => {
  const lists = [new TodoList({ id: 'inbox', name: '收集箱', color: 0 })];
  const tags = ['a', 'b'].map(id => new TodoTag({ id, name: id, color: 0 }));
  const todos = [
    new TodoItem({ id: 'both', tagIds: ['b', 'a', 'b'] }),
    new TodoItem({ id: 'lost', listId: 'deleted', tagIds: ['deleted'] }),
  ];
  expect(textsOf(groupTodosByList(todos, lists))).toEqual([
    'list:inbox 收集箱: both',
    'list:__none 未分组: lost',
  ]);
  expect(textsOf(groupTodosByTag(todos, tags))).toEqual([
    'tag:a a: both',
    'tag:b b: both',
    'tag:__none 无标签: lost',
  ]);
  expect(groupTodosByTag([], tags)).toHaveLength(2);
});
