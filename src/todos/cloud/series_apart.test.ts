import { expect, test } from 'vitest';
import { expectChangesApart } from '../../../tests/harness/change_apart.ts';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { type PairKind, tryPairs } from '../../../tests/harness/pairs.ts';
import { startTwoDevices } from '../../../tests/harness/two_devices.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { noSchedule, type TodoFields, TodoItem } from '../../events/model/todo_item.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';
import type { SeriesScope } from '../../events/series/series_item.ts';
import { changeTodoDay } from '../actions/save_todo.ts';
import { withSeriesCompletedThrough } from '../actions/series_tick.ts';

const devices = await startTwoDevices();

/**
 * The series here start on Friday, 6 June 2025, so a weekly one falls on the 6th, 13th, 20th and
 * 27th.
 */
const june = (day: number, hour = 0) => DateTime.wall(2025, 6, day, hour);
/**
 * No weekday is named, so the days follow the start: moving it by one day turns Fridays into
 * Saturdays.
 */
const weekly = new RecurrenceRule({ frequency: 'weekly' });

type Edit = (todo: TodoItem) => Changes<TodoFields>;

/**
 * The occurrence is named by its day at 9 o'clock, the hour at which `make` starts the series. The
 * scope says whether one day, the later ones or the whole series changes.
 */
const change = (day: number, scope: SeriesScope, edit: Edit) => (device: CloudDevice, seriesId: string) =>
  changeTodoDay(
    device.services,
    { seriesId, date: june(day, 9), scope },
    { isRescheduled: true, change: todo => todo.copyWith(edit(todo)) },
  );
const tick = (day: number) => (device: CloudDevice, id: string) =>
  device.todos.updateTodo(id, todo =>
    todo.recurrence
      ? withSeriesCompletedThrough(todo, june(day))
      : todo.copyWith({ isCompleted: true, completedAt: june(day) }),
  );
const remove = ({ todos }: CloudDevice, id: string) => todos.deleteTodo(id);
const save = (edit: Edit) => (device: CloudDevice, id: string) =>
  device.todos.updateTodo(id, todo => todo.copyWith(edit(todo)));
/**
 * The end is also taken from the start, so both fall on the same hour. Without a start both stay
 * undefined.
 */
const to =
  (hour: number): Edit =>
  ({ start }) => ({ start: start?.with({ hour }), end: start?.with({ hour }) });
const by =
  (days: number): Edit =>
  ({ start, end }) => ({ start: start?.addDays(days), end: end?.addDays(days) });
const repeats = (recurrence: RecurrenceRule | null) => change(6, 'all', () => ({ recurrence }));

/**
 * The id doubles as the title because `shown` needs something that the parts of a split series
 * still have in common.
 */
const make = (recurrence: RecurrenceRule | null) => (device: CloudDevice, id: string) =>
  device.todos.addTodo(new TodoItem({ id, title: id, listId: 'inbox', start: june(6, 9), recurrence }));

/** The days of a todo with their hours; ✓ marks those that are done, ! what counts as done for good. */
function shown({ todos, services }: CloudDevice, id: string): string {
  const expander = services.get(recurrenceExpanderKey);
  const days = todos.todos
    .filter(({ title }) => title === id)
    .flatMap(todo =>
      daysOfSeries(expander, todo, june(1), june(30)).map(
        day => `${day.day}.${day.hour}${todo.isCompletedFor(day) ? '✓' : ''}${todo.isCompleted ? '!' : ''}`,
      ),
    );
  // As plain text '13.9' would sort before '6.9'. `parseFloat` reads the number and stops at the
  // marks behind it.
  return days.sort((one, other) => Number.parseFloat(one) - Number.parseFloat(other)).join(' ');
}

// A row holds a name, the two edits and the expected days. Where both sides move the same day
// there are two accepted texts, one with each hour. In the first row the 13th and later move to 19
// o'clock while the other side ticks the 13th: the 6th is closed for good, and the moved 13th is
// still ticked. A deletion beats a mere drag, but a day that was moved survives it alone.
test('a weekly todo has each day once, as somebody left it, and what was done stays done', () =>
  expectChangesApart(devices, { make: make(weekly), shown }, [
    ['later days moved, one ticked', change(13, 'future', to(19)), tick(13), '6.9✓! 13.19✓ 20.19 27.19'],
    ['moved to Saturdays, one ticked', change(6, 'all', by(1)), tick(13), '7.9✓ 14.9✓ 21.9 28.9'],
    ['moved twice', change(13, 'future', to(19)), change(20, 'future', to(21)), '6.9 13.19 20.21 27.21'],
    [
      'one day moved twice',
      change(20, 'single', to(15)),
      change(20, 'single', to(17)),
      '6.9 13.9 20.17 27.9',
      '6.9 13.9 20.15 27.9',
    ],
    [
      'one day moved twice, ticked on one side',
      change(20, 'single', to(15)),
      (device, id) => tick(20)(device, id).then(() => change(20, 'single', to(17))(device, id)),
      '6.9✓ 13.9✓ 20.17✓! 27.9',
      '6.9✓ 13.9✓ 20.15✓! 27.9',
    ],
    ['one day moved, ticked', change(13, 'single', to(19)), tick(13), '6.9✓ 13.19✓! 20.9 27.9'],
    ['one day moved, a later one ticked', change(13, 'single', to(19)), tick(20), '6.9✓ 13.19✓! 20.9✓ 27.9'],
    [
      'one day moved, all from it on too',
      change(20, 'single', to(15)),
      change(20, 'future', to(17)),
      '6.9 13.9 20.15 27.17',
    ],
    ['repeats no more, ticked', repeats(null), tick(13), '6.9✓!'],
    ['deleted, one day moved', remove, change(20, 'single', to(15)), '20.15'],
    ['deleted, dragged to another place', remove, save(() => ({ sortOrder: 7 })), ''],
  ]));

test('of a todo that one side makes weekly and the other ticks, that day is done', () =>
  expectChangesApart(devices, { make: make(null), shown }, [
    ['weekly, ticked', repeats(weekly), tick(6), '6.9✓ 13.9 20.9 27.9'],
    ['renamed, ticked', save(() => ({ location: '公园' })), tick(6), '6.9✓!'],
  ]));

test('changes made apart: each thing about a repeating todo is as somebody has left it', async () => {
  // `who` numbers the side that edits, so both can make the same kind of change with different
  // values, such as 14 and 15 o'clock, and the result shows whose it is.
  const edited =
    (change: (todo: TodoItem, who: number) => Changes<TodoFields>): PairKind['edits'][string] =>
    ({ todos }, id, who) =>
      todos.updateTodo(id, todo => todo.copyWith(change(todo, who)));
  // The names in `groups` and `free` are keys of what `read` returns, those in `light` and `quick`
  // are keys of `edits`. Renaming one means changing both places.
  const kind: PairKind = {
    make: make(weekly),
    read({ todos }, id) {
      const todo = todos.getTodo(id);
      if (!todo) return null;
      const {
        location,
        star,
        start,
        end,
        allDay,
        recurrence,
        repeatOffsetDate: mark,
        exDates,
        isCompleted,
      } = todo;
      // The order in which days were excluded has no meaning, so they are sorted before the
      // comparison.
      const without = (exDates ?? []).map(day => day.formatDateKey()).sort();
      return {
        ...{ location, star, start: start?.toIso(), end: end?.toIso(), allDay, rule: recurrence?.toJson() },
        ...{ mark: mark?.toIso(), without, isCompleted },
      };
    },
    edits: {
      place: edited((_, who) => ({ location: `公园${who}` })),
      star: edited(() => ({ star: true })),
      hour: edited((_, who) => ({ start: june(6, 14 + who), end: june(6, 15 + who) })),
      end: edited((_, who) => ({ end: june(6, 11 + who) })),
      allDay: edited((_, who) => ({ allDay: true, start: june(6), end: june(6 + who) })),
      noDate: edited(() => noSchedule),
      repeat: edited((_, who) => ({
        recurrence: weekly.copyWith({ frequency: who === 0 ? 'monthly' : 'daily' }),
      })),
      once: edited(() => ({ recurrence: null })),
      day: edited(({ exDates }, who) => ({ exDates: [...(exDates ?? []), june(20 + 7 * who)] })),
      tick: tick(13),
      order: edited((_, who) => ({ sortOrder: 5 + who })),
      deletion: remove,
    },
    groups: [['start', 'end', 'allDay', 'rule']],
    free: ['mark', 'without', 'isCompleted'],
    light: ['day', 'order'],
    quick: ['hour', 'tick', 'deletion'],
  };
  // An empty list means that no pair of edits has gone wrong; otherwise the failure shows the
  // list.
  expect(await tryPairs(kind, devices)).toEqual([]);
});

// One side ticks a daily series up to 9 June while the other makes it monthly. Of the monthly days
// just the 6th lies before that mark, so the mark must settle at the end of 6 June.
test('both know the same last day that is done, whatever the rhythm', () => {
  const monthly = new RecurrenceRule({ frequency: 'monthly' });
  return expectChangesApart(
    devices,
    {
      make: make(new RecurrenceRule({ frequency: 'daily' })),
      // The mark itself is read, because the days would not tell: under the monthly rule a mark on
      // the 6th and one on the 9th tick the same day.
      shown: ({ todos }, id) => todos.getTodo(id)?.repeatOffsetDate?.toIso(),
    },
    [['monthly, ticked', repeats(monthly), tick(9), '2025-06-06T23:59:59.000']],
  );
});
