import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { startServices } from '../../app/start/fixtures/start_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { RecurrenceRule } from '../../calendar_core/recurrence/recurrence_rule.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { moveItem } from '../../events/series/move_item.ts';
import { todoTicksKey } from '../../events/todo_toggle/todo_ticks.ts';
import { recordDialogsKey } from '../../trackers/data/record_dialogs.ts';
import { type RecordManager, recordManagerKey } from '../../trackers/data/record_manager.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { changeTodoDay } from '../actions/save_todo.ts';
import { type TodoManager, todoManagerKey } from '../changes/todo_manager.ts';

let device: TestDevice;
let services: Services;
let trackers: RecordManager;
let todos: TodoManager;

/**
 * Two minutes before midnight, so that a short wait in the dialog ends on the next day.
 */
const evening = DateTime.wall(2027, 1, 6, 23, 58);
const trackingLink = {
  ...{
    seriesId: 's',
    projectName: '阅读',
    projectRemoteId: '',
    recordType: '',
    isCheckIn: false,
    unit: '分钟',
  },
};
const reading = new TodoItem({
  ...{ id: 'read', title: '睡前阅读', start: evening.date, allDay: true, trackingLink },
  recurrence: new RecurrenceRule({ frequency: 'daily' }),
});

beforeEach(async () => {
  vi.spyOn(console, 'info').mockReturnValue();
  device = await createTestDevice({ now: evening });
  services = await startServices(device);
  trackers = services.get(recordManagerKey);
  todos = services.get(todoManagerKey);
  await todos.addTodo(reading);
});
afterEach(() => device.dispose());

/**
 * The id joins the series id and the date, as in "read__2027-01-06". The fixed zero limits day to
 * 1 to 9.
 */
const press = (day = 6) => services.get(todoTicksKey).toggleTodoCompletion(`read__2027-01-0${day}`);
const isDone = (day = 6) => todos.getTodo(`read__2027-01-0${day}`)?.isCompleted;

/** Runs the change while the user types 30. */
function whileTyping(change: () => unknown) {
  // The change is awaited before the value is returned, so it falls between the press and the
  // storing of the record.
  const askTickValue = vi.fn(async () => {
    await change();
    return '30';
  });
  services.provide(recordDialogsKey, { askTickValue });
  return askTickValue;
}

test('what is typed after midnight stands on the day that was ticked, once', async () => {
  const ask = whileTyping(async () => {
    // The clock goes from 23:58 to 00:01 on 7 January while the dialog is still open.
    device.clock.advance(3 * 60_000);
    // A second press during the question changes nothing and does not ask again.
    expect(await press()).toBe(false);
  });
  expect(await press()).toBe(true);
  // Day 6 and hour 23 are those of the press, not of the moment when the value was given.
  expect(trackers.recordsOfName('阅读')).toMatchObject([{ value: '30', unit: '分钟', day: 6, hour: 23 }]);
  expect([isDone(), isDone(7), ask.mock.calls.length]).toEqual([true, false, 1]);
  await press();
  expect([isDone(), trackers.recordsOfName('阅读')]).toEqual([false, []]);
});

test('what the user has written into a record stays, also when its day is opened and ticked again', async () => {
  const ask = whileTyping(() => {});
  await press();
  const [record] = trackers.recordsOfName('阅读');
  const written = { value: '35', desc: '读完第三章' };
  await trackers.updateRecord(record?.id ?? '', stored => stored.copyWith(written));
  await press();
  // The day is open again, but the edited record stays. The next press finds it and uses it
  // without asking, which is why the dialog is counted once at the end.
  expect([isDone(), trackers.recordsOfName('阅读')]).toMatchObject([false, [written]]);
  await press();
  expect([isDone(), trackers.recordsOfName('阅读')]).toMatchObject([true, [written]]);
  expect(ask).toHaveBeenCalledTimes(1);
});

test('a day that was moved alone is recorded as itself, beside the one that it has gone to', async () => {
  const ask = whileTyping(() => {});
  await press(6);
  const day = { seriesId: 'read', date: DateTime.wall(2027, 1, 7), scope: 'single' } as const;
  const moved = await changeTodoDay(services, day, {
    isRescheduled: true,
    // The occurrence of 7 January goes to the 8th, where the series has a day of its own. Both can
    // be ticked, so two records stand on day 8.
    change: todo => todo.copyWith({ start: todo.start?.addDays(1) }),
  });
  await press(8);
  const tick = () => services.get(todoTicksKey).toggleTodoCompletion(moved?.id ?? '');
  await tick();
  const recorded = () => trackers.recordsOfName('阅读').map(({ day }) => day);
  expect([ask.mock.calls.length, recorded().sort()]).toEqual([3, [6, 8, 8]]);
  // Taking back the moved one removes its own record and leaves the one of the regular day 8.
  await tick();
  expect(recorded().sort()).toEqual([6, 8]);
});

test('records keep their day when their series is moved as a whole, and know its new one', async () => {
  whileTyping(() => {});
  for (const day of [6, 7]) await press(day);
  const day = { seriesId: 'read', date: DateTime.wall(2027, 1, 7), scope: 'all' } as const;
  // Pairs the day on which a record stands with the day of the occurrence it belongs to, read from
  // the last two digits of its key.
  const recorded = () =>
    trackers
      .recordsOfName('阅读')
      .map(({ day, todoOccurrenceKey }) => [day, Number(todoOccurrenceKey.slice(-2))])
      .sort();
  await changeByHand(
    services,
    () =>
      changeTodoDay(services, day, {
        isRescheduled: true,
        // Moving the 7th to the 8th shifts the whole series by one day. The records stay on 6 and
        // 7, while their keys now point to 7 and 8.
        change: todo => moveItem(todo, { start: DateTime.wall(2027, 1, 8) }),
      }),
    () => '已移动',
  );
  expect(recorded()).toEqual([
    [6, 7],
    [7, 8],
  ]);
  services.get(toastCenterKey).toast.value?.action?.run();
  // The action of the toast takes the move back. Nothing here can await it, so the result is
  // polled.
  await expect.poll(recorded).toEqual([
    [6, 6],
    [7, 7],
  ]);
  // This takes back the tick of day 7, which shows that its record is found by the restored key.
  await press(7);
  expect(recorded()).toEqual([[6, 6]]);
});

test('days that open with an earlier one lose their records, too, after a question', async () => {
  whileTyping(() => {});
  const presenter = services.get(presenterKey);
  for (const day of [6, 7, 8]) await press(day);
  const confirm = vi.spyOn(presenter, 'showConfirmDialog').mockResolvedValueOnce(false);
  // Opening day 6 would open 7 and 8 as well. After a refusal all three records are still there.
  expect(await press(6)).toBe(false);
  expect([isDone(8), trackers.recordsOfName('阅读').length]).toEqual([true, 3]);
  confirm.mockResolvedValueOnce(true);
  await press(7);
  // One further day is announced: opening day 7 also opens day 8, while day 6 stays done.
  expect(confirm.mock.lastCall?.[0].message).toContain('1 天');
  const days = trackers.recordsOfName('阅读').map(({ day }) => day);
  expect([isDone(6), isDone(7), isDone(8), days]).toEqual([true, false, false, [6]]);
});

test('a record whose removal failed stays when the day is ticked again', async () => {
  whileTyping(() => {});
  await press();
  vi.spyOn(console, 'error').mockReturnValue();
  // Makes the removal of the record fail when the next press opens the day.
  const refusing = vi.spyOn(trackers, 'change').mockRejectedValue(new Error('locked'));
  await press();
  await press();
  refusing.mockRestore();
  // Work that is still waiting runs now that changes succeed again. It must not remove the record,
  // because the day has been ticked again since.
  await todos.processTrackingActions();
  expect([isDone(), trackers.recordsOfName('阅读')]).toMatchObject([true, [{ value: '30' }]]);
});

test('a tick brings a locked tracker that was deleted back locked', async () => {
  whileTyping(() => {});
  await trackers.changeCategory('阅读', item => item.copyWith({ isLock: true }));
  await trackers.deleteItem('阅读');
  await press();
  expect(trackers.recordsOfName('阅读')).toMatchObject([{ value: '30' }]);
  expect(trackers.categoryByName('阅读').isLock).toBe(true);

  // Unlocked before it is deleted this time, the tracker has to come back unlocked: the earlier
  // lock must not return.
  await trackers.changeCategory('阅读', item => item.copyWith({ isLock: false }));
  await trackers.deleteItem('阅读');
  await press(7);
  expect(trackers.categoryByName('阅读').isLock).toBe(false);
});

/**
 * Lies after the time of the press but still on day 6, so the series counts as done through that
 * day.
 */
const through = DateTime.wall(2027, 1, 6, 23, 59);

// The last column holds whether day 6 is done and how many records exist afterwards.
test.each<[string, (todo: TodoItem) => TodoItem, [boolean, number]]>([
  ['renamed', todo => todo.copyWith({ title: '读书' }), [true, 1]],
  ['done', todo => todo.copyWith({ repeatOffsetDate: through }), [true, 1]],
  [
    'linked to something else',
    todo => todo.copyWith({ trackingLink: { ...trackingLink, projectName: '跑步' } }),
    [false, 0],
  ],
  ['moved away', todo => todo.copyWith({ start: evening.date.addDays(1) }), [false, 0]],
])(
  'the value is kept while the todo is %s elsewhere, or the user hears why not',
  async (_, change, outcome) => {
    const ask = whileTyping(() => todos.updateTodo('read', change));
    await press();
    const message = services.get(toastCenterKey).toast.value?.text;
    // After the move to 7 January there is no occurrence on the 6th, so isDone gives undefined,
    // which counts as not done.
    expect([isDone() ?? false, trackers.recordsOfName('阅读').length]).toEqual(outcome);
    expect([message, ask.mock.calls.length]).toEqual([
      outcome[0] ? '已完成' : '待办已在别处更改，刚才的数值没有记录',
      1,
    ]);
  },
);
