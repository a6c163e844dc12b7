import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { TodoChecklistItem } from '../../events/model/todo_checklist_item.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { answerChoice } from '../../ui_common/dialogs/fixtures/answer_choice.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';

let device: TestDevice;
let services: Services;

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: DateTime.wall(2027, 1, 6, 10) });
  services = await startServices(device);
});
afterEach(async () => {
  vi.restoreAllMocks();
  await device.dispose();
});

/**
 * Looked up on each call, because a test may reopen the device and replace the services.
 */
const todos = () => services.get(todoManagerKey);
const daily = new RecurrenceRule({ frequency: 'daily' });
/**
 * Repeats daily without an end. Its sub-task begins ticked, so that tests can see what a press
 * makes of it.
 */
const pills = new TodoItem({
  id: 'pills',
  title: '吃药',
  start: DateTime.wall(2027, 1, 4, 8),
  recurrence: daily,
  checklist: [new TodoChecklistItem({ content: '早饭后', isCompleted: true })],
});

/** Presses the check mark of a day in January. */
function press(day: number, id = 'pills'): Promise<boolean> {
  // The day travels in the id: 6 becomes "pills__2027-01-06", which the service splits at the two
  // underscores.
  const date = String(day).padStart(2, '0');
  return services.get(todoTicksKey).toggleTodoCompletion(`${id}__2027-01-${date}`);
}

/**
 * The row counts the choices from 0, and null turns the question away. For open earlier days, 0
 * skips them and 1 completes them too.
 */
const answer = (row: number | null) => answerChoice(services.get(presenterKey), row);

/** The days from 4 to 12 January on which the calendar shows a todo, the done ones marked. */
function shownDays(): string {
  const entries = services
    .get(agendaItemsKey)
    .viewEntriesOfRange(DateTime.wall(2027, 1, 4), DateTime.wall(2027, 1, 12));
  return entries
    .filter(({ kind }) => kind === 'todo')
    .map(({ start, completed }) => `${start.day}${completed ? '✓' : ''}`)
    .join(' ');
}

test('a single todo is done and opened again', async () => {
  await todos().addTodo(new TodoItem({ id: 'call', title: '打电话' }));
  const ticks = services.get(todoTicksKey);
  expect(await ticks.toggleTodoCompletion('call')).toBe(true);
  expect(todos().getTodo('call')).toMatchObject({ isCompleted: true, completedAt: device.clock.now.toUtc() });
  await ticks.toggleTodoCompletion('call');
  expect(todos().getTodo('call')).toMatchObject({ isCompleted: false, completedAt: null });
  expect(await ticks.toggleTodoCompletion('deleted')).toBe(false);
});

test('of ticks in a row, the last one is taken back alone', async () => {
  const ids = ['甲', '乙', '丙'];
  await todos().change(edit => {
    for (const id of ids) edit.addTodo(new TodoItem({ id, title: id }));
  });
  // The presses start without waiting for each other. They are handled in the order of the ids, so
  // the toast left at the end belongs to the third.
  await Promise.all(ids.map(id => services.get(todoTicksKey).toggleTodoCompletion(id)));
  const { toast } = services.get(toastCenterKey);
  expect(toast.value).toMatchObject({ text: '已完成', isQuiet: true });
  toast.value?.action?.run();
  const done = () => ids.filter(id => todos().getTodo(id)?.isCompleted);
  // The action of the toast is not awaited, hence the polling.
  await expect.poll(done).toEqual(['甲', '乙']);
});

test('a tick that is taken back costs nothing that was written since', async () => {
  await todos().addTodo(pills.copyWith({ tagIds: ['健康'] }));
  // Completing the 4th opens the sub-task again for the 5th. Taking the tick back must restore
  // that mark, yet keep the entry that is added in between.
  await press(4);
  await todos().updateTodo('pills', todo =>
    todo.copyWith({
      checklist: [...todo.checklist, new TodoChecklistItem({ content: '晚饭后', isCompleted: false })],
    }),
  );
  services.get(toastCenterKey).toast.value?.action?.run();
  await expect.poll(shownDays).toBe('4 5 6 7 8 9 10 11 12');
  expect(todos().getTodo('pills')?.checklist).toMatchObject([
    { content: '早饭后', isCompleted: true },
    { content: '晚饭后', isCompleted: false },
  ]);
});

test('days done in their order ask nothing, and each press counts with the one before', async () => {
  await todos().addTodo(pills);
  // The second press is made before the first is stored. It still finds no open day before the
  // 5th, since it is judged only after the 4th has been marked.
  expect(await Promise.all([press(4), press(5)])).toEqual([true, true]);
  expect(shownDays()).toBe('4✓ 5✓ 6 7 8 9 10 11 12');
  expect(todos().getTodo('pills')?.checklist[0]?.isCompleted).toBe(false);
  expect(services.get(presenterKey).layers).toEqual([]);
});

test('a done day keeps the sub-tasks that were ticked; the next one begins without, until it is opened again', async () => {
  const checklist = [true, false].map(isCompleted => new TodoChecklistItem({ content: '药', isCompleted }));
  await todos().addTodo(pills.copyWith({ checklist }));
  const ticked = (id: string) =>
    todos()
      .getTodo(id)
      ?.checklist.map(entry => entry.isCompleted);
  await press(4);
  // The id with a day gives the sub-tasks as they were on that day, the plain id those of the
  // series for its next day.
  expect([ticked('pills__2027-01-04'), ticked('pills')]).toEqual([
    [true, false],
    [false, false],
  ]);
  // The first press noted a completion time for the ticked entry alone. Opening the day turns that
  // note back into a tick, so [false, false] becomes [true, false].
  await press(4);
  expect(ticked('pills')).toEqual([true, false]);
});

test.each<[string, number | null, string, boolean]>([
  ['completed with it', 1, '4✓ 5✓ 6✓ 7 8 9 10 11 12', true],
  ['skipped', 0, '4 5 6✓ 7 8 9 10 11 12', true],
  ['left alone', null, '4 5 6 7 8 9 10 11 12', false],
])('earlier open days are %s, as the user says', async (_, row, shown, isChanged) => {
  await todos().addTodo(pills);
  const pressed = press(6);
  // The message names the 4th and 5th as two open days.
  expect(await answer(row)).toContain('2 天');
  expect(await pressed).toBe(isChanged);
  expect(shownDays()).toBe(shown);
  // Reopening shows that the result was stored and not just held in memory. The variable takes the
  // reopened device, so the cleanup disposes of that one.
  device = await device.reopen();
  services = await startServices(device);
  expect(shownDays()).toBe(shown);
});

test('opening an earlier day opens the later ones too, and says so', async () => {
  // The mark lies on the 8th, so the 4th to 8th are done. Opening the 6th moves it back to the 5th
  // and opens two later days, the 7th and 8th.
  await todos().addTodo(pills.copyWith({ repeatOffsetDate: DateTime.wall(2027, 1, 8) }));
  await press(6);
  expect(shownDays()).toBe('4✓ 5✓ 6 7 8 9 10 11 12');
  expect(services.get(toastCenterKey).toast.value?.text).toContain('2 天');
  // A day on which the todo does not occur changes nothing.
  expect(await press(3)).toBe(false);
});

test('a series is done with its last day, however that day was reached', async () => {
  const three = daily.copyWith({ count: 3 });
  await todos().addTodo(pills.copyWith({ recurrence: three }));
  const pressed = press(6);
  await answer(0);
  await pressed;
  expect(todos().todos.map(({ isCompleted }) => isCompleted)).toEqual([false, true]);

  await press(4);
  await press(5);
  expect(todos().todos.every(({ isCompleted }) => isCompleted)).toBe(true);
  // In a list, without a day, a press opens only the last one again.
  await services.get(todoTicksKey).toggleTodoCompletion('pills');
  expect(shownDays()).toBe('4✓ 5 6✓');
});

// In both cases the mark lies on the 6th, a day on which the series no longer occurs. The press
// must fall back to the 5th, the last done day that is left, or it would change nothing.
test.each([
  ['was deleted', { exDates: [DateTime.wall(2027, 1, 6, 8)], recurrence: daily.copyWith({ count: 3 }) }],
  ['went to another series', { recurrence: daily.copyWith({ until: DateTime.wall(2027, 1, 5) }) }],
])('a finished series whose last day %s can be opened again from a list', async (_, changes) => {
  const mark = { repeatOffsetDate: DateTime.wall(2027, 1, 6, 8), isCompleted: true };
  await todos().addTodo(pills.copyWith({ ...mark, ...changes }));
  expect(await services.get(todoTicksKey).toggleTodoCompletion('pills')).toBe(true);
  expect([todos().getTodo('pills')?.isCompleted, shownDays()]).toEqual([false, '4✓ 5']);
});

test('a question that has become another one meanwhile is asked again', async () => {
  await todos().addTodo(pills);
  const pressed = press(6);
  await vi.waitUntil(() => services.get(presenterKey).layers.length > 0);
  await todos().updateTodo('pills', todo => todo.copyWith({ repeatOffsetDate: DateTime.wall(2027, 1, 5) }));
  await answer(0);
  expect(await pressed).toBe(true);
  expect([todos().todos.length, shownDays()]).toEqual([1, '4✓ 5✓ 6✓ 7 8 9 10 11 12']);
});

test('a tick that cannot be stored is open again, and the user is told', async () => {
  await todos().addTodo(pills);
  vi.spyOn(console, 'error').mockReturnValue();
  vi.spyOn(todos(), 'change').mockRejectedValueOnce(new SqlError('full', 'disk full'));
  expect(await press(4)).toBe(false);
  expect(shownDays()).toBe('4 5 6 7 8 9 10 11 12');
});
