import { expect, test } from 'vitest';
import { microsPerMinute } from '../../base/time/duration.ts';
import { EventReminder, ReminderTrigger } from '../model/event_reminder.ts';
import { noSchedule, TodoItem } from '../model/todo_item.ts';
import { at, daysOf, ruleOf, seriesContext } from './fixtures/series.ts';
import { moveItem } from './move_item.ts';
import { occurrenceStartOf } from './occurrence_ref.ts';
import { todoSeriesFieldsChanged } from './schedule_changes.ts';
import type { SeriesScope } from './series_item.ts';
import { changeTodoOccurrence, removeTodoOccurrence } from './todo_series.ts';

/** Every Monday from 3 March on, done up to the 17th. */
const series = new TodoItem({
  id: 'water',
  title: 'Water the plants',
  start: at('2025-03-03T09:00'),
  recurrence: ruleOf({ frequency: 'weekly', byWeekdays: ['mo'] }),
  repeatOffsetDate: at('2025-03-17'),
  trackingLink: {
    seriesId: 's',
    projectName: 'Plants',
    projectRemoteId: '',
    recordType: '',
    isCheckIn: true,
    unit: '',
  },
});

function changed(day: string, scope: SeriesScope, edit: (todo: TodoItem) => TodoItem) {
  const { added, updated } = changeTodoOccurrence(seriesContext, { series, date: at(day), scope, edit });
  return added[0] ?? updated[0];
}

test.each<[SeriesScope, string, string[]]>([
  ['single', '2025-03-10', []],
  ['single', '2025-03-24', ['2025-03-25']],
  ['future', '2025-03-10', ['2025-03-25', '2025-04-01']],
  ['future', '2025-03-24', ['2025-03-25', '2025-04-01']],
  ['all', '2025-03-24', ['2025-03-25', '2025-04-01']],
])('what is done stays done when it moves by a day (%s from %s)', (scope, day, expected) => {
  const todo = changed(day, scope, shown => moveItem(shown, { start: at(`${day}T09:00`).addDays(1) }));
  const days = todo ? daysOf(todo, at('2025-04-02')) : [];
  expect(days.filter(shown => !todo?.isCompletedFor(at(shown)))).toEqual(expected);
  const ownDay = scope === 'single' && { day: day.replaceAll('-', '') };
  expect(todo?.trackingLink).toEqual({ ...series.trackingLink, ...ownDay });
});

test.each([
  [0, [true, false]],
  [7, [false, false]],
])('a done todo that begins to repeat %i days later has only its own day done', (later, expected) => {
  const done = new TodoItem({ start: at('2025-03-03T09:00'), isCompleted: true });
  const { updated } = changeTodoOccurrence(seriesContext, {
    ...{ series: done, date: at('2025-03-03'), scope: 'all' },
    edit: todo =>
      moveItem(todo, { start: at('2025-03-03T09:00').addDays(later) }).copyWith({
        recurrence: series.recurrence,
      }),
  });
  const days = updated.flatMap(todo =>
    daysOf(todo, at('2025-03-18')).map(day => todo.isCompletedFor(at(day))),
  );
  expect(days.slice(0, 2)).toEqual(expected);
});

test('a monthly todo keeps its ticks when its days move into the next month', () => {
  const rent = new TodoItem({
    start: at('2025-01-28'),
    allDay: true,
    recurrence: ruleOf({ frequency: 'monthly' }),
    repeatOffsetDate: at('2025-03-28'),
  });
  const { updated } = changeTodoOccurrence(seriesContext, {
    ...{ series: rent, date: at('2025-09-28'), scope: 'all' },
    edit: todo => moveItem(todo, { start: at('2025-10-05') }),
  });
  const done = updated.flatMap(todo =>
    daysOf(todo, at('2025-06-01')).filter(day => todo.isCompletedFor(at(day))),
  );
  expect(done).toEqual(['2025-02-05', '2025-03-05', '2025-04-05']);
});

test.each([
  ['2025-02-28', ['2025-02-28', '2025-03-03', '2025-03-05']],
  ['2025-03-05', ['2025-03-05']],
  ['2025-03-07', ['2025-03-07']],
])(
  'ticks stay where they are when a form moves only the first of several weekdays, to %s',
  (day, expected) => {
    const exercise = series.copyWith({
      recurrence: ruleOf({ frequency: 'weekly', byWeekdays: ['mo', 'we', 'fr'] }),
      repeatOffsetDate: at('2025-03-05'),
    });
    const { updated } = changeTodoOccurrence(seriesContext, {
      ...{ series: exercise, date: at('2025-03-03'), scope: 'all' },
      edit: todo => todo.copyWith({ start: at(`${day}T09:00`) }),
    });
    const done = updated.flatMap(todo =>
      daysOf(todo, at('2025-03-20')).filter(shown => todo.isCompletedFor(at(shown))),
    );
    expect(done).toEqual(expected);
  },
);

test('a series may begin with a day that is done while earlier ones stay open', () => {
  const skipped = changed('2025-03-31', 'future', todo => todo.copyWith({ repeatOffsetDate: todo.start }));
  expect(['2025-03-31', '2025-04-07'].map(day => skipped?.isCompletedFor(at(day)))).toEqual([true, false]);
});

test('a todo without a date has no repeat either', () => {
  const undated = changed('2025-03-24', 'all', todo => todo.copyWith(noSchedule));
  expect(undated).toMatchObject({ id: 'water', start: null, recurrence: null, repeatOffsetDate: null });
  const moved = undated && moveItem(undated, { start: at('2025-05-01T12:00'), allDay: true });
  expect(moved).toMatchObject({ start: at('2025-05-01'), end: at('2025-05-01'), allDay: true });
});

test('deleting takes one day, the later ones or all', () => {
  const remove = (day: string, scope: SeriesScope) => {
    const { updated, removed } = removeTodoOccurrence(seriesContext, { series, date: at(day), scope });
    return removed.length > 0 ? null : updated.flatMap(todo => daysOf(todo, at('2025-03-25')));
  };
  expect(remove('2025-03-10', 'single')).toEqual(['2025-03-03', '2025-03-17', '2025-03-24']);
  expect(remove('2025-03-10', 'future')).toEqual(['2025-03-03']);
  expect(remove('2025-03-03', 'future')).toBeNull();

  const twice = series.copyWith({
    recurrence: ruleOf({ frequency: 'weekly', count: 2 }),
    exDates: [at('2025-03-10')],
  });
  const last = { series: twice, date: at('2025-03-03'), scope: 'single' } as const;
  expect(removeTodoOccurrence(seriesContext, last)).toMatchObject({
    updated: [],
    removed: [{ id: 'water' }],
  });
});

test('only what concerns the dates of a series needs a word on which ones are meant', () => {
  const reminders = [10, 60].map(
    minutes =>
      new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', minutes * microsPerMinute) }),
  );
  const before = series.copyWith({ reminders });
  const isAsked = (changes: Parameters<TodoItem['copyWith']>[0]) =>
    todoSeriesFieldsChanged(before, before.copyWith(changes));
  expect(isAsked({ title: 'Water the garden', reminders: reminders.toReversed() })).toBe(false);
  expect(isAsked({ reminders: reminders.slice(1) })).toBe(true);
  expect(isAsked({ start: at('2025-03-03T09:05') })).toBe(true);
  expect(isAsked({ recurrence: ruleOf({ frequency: 'weekly' }) })).toBe(true);
});

test('an item that a view shows leads to its series and its day', () => {
  const find = (id: string) => (id === series.id ? series : undefined);
  const trace = (id: string) => occurrenceStartOf(series.copyWith({ id }), find);
  expect(trace('water__2025-03-24')).toEqual({
    seriesId: 'water',
    occurrenceDate: at('2025-03-24'),
    isOccurrence: true,
    series,
  });
  expect(trace('water')).toMatchObject({ occurrenceDate: series.start, isOccurrence: false, series });
  expect(trace('gone__soon')).toMatchObject({ occurrenceDate: null, series: null });
});
