import { expect, test } from 'vitest';
import { ManualClock } from '../../../host/testing/manual_clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { seriesContext } from '../../events/series/fixtures/series.ts';
import { NextOccurrences } from '../changes/next_occurrences.ts';
import { sortTodos } from './compare_todos.ts';

const now = DateTime.wall(2025, 6, 18, 9);
const clock = new ManualClock(now.instant);
const daily = new RecurrenceRule({ frequency: 'daily' });

type Case = [string, ConstructorParameters<typeof TodoItem>[0]];

/**
 * With the fixed clock, `day(-3, 9)` is 15 June at 9:00 and `day(30)` is 18 July at midnight.
 */
function day(days: number, hour = 0): DateTime {
  return now.date.addDays(days).with({ hour });
}

/**
 * The title comes after the spread values and so always wins. The place serves as a unique id.
 */
function orderOf(cases: readonly Case[], isManual: boolean): readonly string[] {
  const todos = cases.map(([title, values], place) => new TodoItem({ id: `${place}`, ...values, title }));
  const { of } = new NextOccurrences(seriesContext, clock);
  // Starts from the reverse of the expected order, so a sort that does nothing fails. The line
  // below it starts from the expected order and must agree, which shows that ties are not left to
  // the order of the input.
  const sorted = sortTodos(todos.toReversed(), of, isManual).map(({ title }) => title);
  expect(sortTodos(todos, of, isManual).map(({ title }) => title)).toEqual(sorted);
  return sorted;
}

test('open todos: what is due, what has no date, what is weeks ahead; what is done comes last', () => {
  const expected: readonly Case[] = [
    ['overdue', { start: day(-3, 9) }],
    [
      'a habit, done until yesterday',
      { start: day(-90), allDay: true, recurrence: daily, repeatOffsetDate: day(-1) },
    ],
    ['today at 8', { start: day(0, 8) }],
    ['today at 10', { start: day(0, 10) }],
    ['in 30 days, with a star', { start: day(30, 9), star: true }],
    ['in 30 days, important', { start: day(30, 9), priority: 'high' }],
    ['in 30 days', { start: day(30, 9), priority: 'low', createdAt: day(-1) }],
    [
      'in 30 days, older, sent last',
      { start: day(30, 9), priority: 'low', createdAt: day(-2), remoteId: '10' },
    ],
    [
      'in 30 days, older, sent first',
      { start: day(30, 9), priority: 'low', createdAt: day(-2), remoteId: '9' },
    ],
    ['without a date', { priority: 'none' }],
    ['in 31 days', { start: day(31), priority: 'high' }],
    ['done today', { isCompleted: true, completedAt: day(0, 8) }],
    [
      'done yesterday, up to a later day',
      {
        isCompleted: true,
        completedAt: day(-1),
        start: day(-9),
        recurrence: daily,
        repeatOffsetDate: day(-2),
      },
    ],
    [
      'done yesterday',
      {
        isCompleted: true,
        completedAt: day(-1),
        start: day(-9),
        recurrence: daily,
        repeatOffsetDate: day(-3),
      },
    ],
    ['done before', { isCompleted: true, completedAt: day(-2), sortOrder: -1 }],
  ];
  expect(orderOf(expected, false)).toEqual(expected.map(([title]) => title));
});

test('dragged by hand, open todos keep the order of the user', () => {
  const expected: readonly Case[] = [
    ['first', { sortOrder: 0, start: day(90) }],
    ['second', { sortOrder: 1, start: day(-1) }],
    ['third', { sortOrder: 1 }],
    ['done', { sortOrder: -1, isCompleted: true }],
  ];
  expect(orderOf(expected, true)).toEqual(expected.map(([title]) => title));
});
