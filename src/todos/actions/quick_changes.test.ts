import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { answerChoice } from '../../ui_common/dialogs/fixtures/answer_choice.ts';
import { answerConfirm } from '../../ui_common/dialogs/fixtures/answer_confirm.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { todoManagerKey } from '../changes/todo_manager.ts';
import { deleteTodoWithScope } from './delete_todo.ts';
import { rescheduleTodo } from './reschedule_todo.ts';
import { starTodo } from './shared_fields.ts';

let device: TestDevice;
let services: Services;
const march = (day: number, hour = 0) => DateTime.wall(2027, 3, day, hour);
/**
 * Takes place on 1, 2 and 3 March. An id such as `run__2027-03-02` names one day, while plain
 * `run` stands for the first.
 */
const run = new TodoItem({
  ...{ id: 'run', title: '跑步', start: march(1, 7), end: march(1, 8) },
  recurrence: new RecurrenceRule({ frequency: 'daily', count: 3 }),
});

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: march(1, 6) });
  services = await startServices(device);
});
afterEach(() => device.dispose());

const todos = () => services.get(todoManagerKey);
const presenter = () => services.get(presenterKey);
/**
 * A timed entry becomes its day and hours, such as '1 7-8'; an all-day one only its day, such as
 * '9'.
 */
const shown = () =>
  services
    .get(agendaItemsKey)
    .viewEntriesOfRange(march(1), march(31))
    .filter(({ kind }) => kind === 'todo')
    .map(({ start, end, allDay }) => (allDay ? `${start.day}` : `${start.day} ${start.hour}-${end?.hour}`));

/**
 * Without `row` only the confirmation is answered. Awaiting the deletion any earlier would hang,
 * as it waits for the user.
 */
async function remove(id: string, row?: number): Promise<boolean> {
  const deleted = deleteTodoWithScope(services, id);
  if (row !== undefined) await answerChoice(presenter(), row);
  await answerConfirm(presenter());
  return deleted;
}

test('a repeating todo loses the chosen day, and is done when all that are left are', async () => {
  await todos().addTodo(run.copyWith({ repeatOffsetDate: march(2) }));
  // Days 1 and 2 are done, so once 3 March is gone the last day left is a done one, and
  // withFinishedMark completes the series at the current time.
  expect(await remove('run__2027-03-03', 0)).toBe(true);
  expect(shown()).toEqual(['1 7-8', '2 7-8']);
  expect(todos().getTodo('run')).toMatchObject({ isCompleted: true, completedAt: device.clock.now.toUtc() });
  await remove('run', 0);
  expect(shown()).toEqual(['2 7-8']);
  await remove('run__2027-03-02', 1);
  expect(todos().todos).toEqual([]);
  expect(await deleteTodoWithScope(services, 'run')).toBe(false);
  expect(services.get(toastCenterKey).overlayToast.value?.text).toBe('这条待办已被删除');
});

test('another day keeps the time; without a date before, it is a whole day', async () => {
  await todos().addTodo(run.copyWith({ recurrence: null }));
  // The move is counted in whole days, here three, which leaves the hours from 7 to 8 as they
  // were.
  expect(await rescheduleTodo(services, 'run', march(4))).toBe(true);
  expect(shown()).toEqual(['4 7-8']);
  await rescheduleTodo(services, 'run', null);
  expect(todos().getTodo('run')).toMatchObject({ start: null, end: null });
  await rescheduleTodo(services, 'run', march(9));
  expect(shown()).toEqual(['9']);
});

// A date goes through moveOccurrenceWithScope and null through changeTodo. Both must ask the same
// question, and dismissing it must leave all three days in place.
test.each([march(4), null])('a repeating todo moved to %s asks which days are meant', async day => {
  await todos().addTodo(run);
  const moved = rescheduleTodo(services, 'run__2027-03-02', day);
  const layer = await vi.waitUntil(() => presenter().layers[0]);
  expect(layer.content).toMatchObject({ question: { title: '编辑循环待办' } });
  layer.dismiss();
  expect([await moved, shown()]).toEqual([false, ['1 7-8', '2 7-8', '3 7-8']]);
});

test('a series that was divided is one again, unless somebody has written in its later part since', async () => {
  const undo = () => services.get(toastCenterKey).toast.value?.action?.run();
  // Row 1 means this day and the later ones: 2 and 3 March become 3 and 4, and 1 March stays.
  const moveLaterDays = async () => {
    const moved = rescheduleTodo(services, 'run__2027-03-02', march(3));
    await answerChoice(presenter(), 1);
    await moved;
  };
  await todos().addTodo(run);
  await moveLaterDays();
  expect(shown()).toEqual(['1 7-8', '3 7-8', '4 7-8']);
  undo();
  // The undo is not awaited, so the agenda is polled until the days are back.
  await expect.poll(shown).toEqual(['1 7-8', '2 7-8', '3 7-8']);

  await moveLaterDays();
  device.clock.advance(1_000);
  // The division keeps 1 March under 'run' and stores the later days under a new id, which has to
  // be looked up.
  const later = todos().todos.find(({ id }) => id !== 'run')?.id ?? '';
  await todos().updateTodo(later, todo => todo.copyWith({ description: '带水' }));
  undo();
  await expect.poll(() => services.get(toastCenterKey).toast.value?.text).toBe('后来又有改动，没有撤销');
  expect(todos().getTodo(later)?.description).toBe('带水');
});

test('of a repeating todo, a day without a date stands alone', async () => {
  await todos().addTodo(run);
  const cleared = rescheduleTodo(services, 'run__2027-03-02', null);
  await answerChoice(presenter(), 0);
  expect(await cleared).toBe(true);
  expect(shown()).toEqual(['1 7-8', '3 7-8']);
  const alone = todos().todos.find(({ id }) => id !== 'run');
  expect(alone).toMatchObject({ title: '跑步', start: null, recurrence: null, exDates: null });
});

test('the star of one day is that of all, and can be taken back', async () => {
  await todos().addTodo(run);
  await starTodo(services, 'run__2027-03-02', true);
  expect(todos().todos).toMatchObject([{ id: 'run', star: true, start: march(1, 7) }]);
  services.get(toastCenterKey).toast.value?.action?.run();
  await vi.waitFor(() => expect(todos().todos).toMatchObject([{ id: 'run', star: false }]));
});
