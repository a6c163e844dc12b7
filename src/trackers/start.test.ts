import { beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice } from '../../host/testing/test_device.ts';
import { OpenedPages } from '../app/shell/opened_pages.ts';
import { _appInit } from '../app/start/app_init.ts';
import { createServices } from '../app/start/app_services.ts';
import { ValueNotifier } from '../base/change/change_notifier.ts';
import { RecurrenceRule } from '../calendar_core/recurrence/recurrence_rule.ts';
import { TodoItem } from '../events/model/todo_item.ts';
import { todoTrackersKey } from '../events/model/todo_trackers.ts';
import { agendaItemsKey } from '../events/range/agenda_items.ts';
import { todoTicksKey } from '../events/todo_toggle/todo_ticks.ts';
import type { Device } from '../platform/device.ts';
import { todoManagerKey } from '../todos/changes/todo_manager.ts';
import { TodoDatabase } from '../todos/store/todo_database.ts';
import { toastCenterKey } from '../ui_common/feedback/toast_center.ts';
import { identityProofKey } from '../ui_common/identity/identity_proof.ts';
import { recordManagerKey } from './data/record_manager.ts';
import { recordTimeOf, TrackerRecord } from './data/tracker_record.ts';

/**
 * Builds the services as the app does and expects the start to report nothing. The proof of
 * identity is replaced by a mock that agrees unless a test queues other answers, and it is
 * returned so that calls can be counted.
 */
async function start(device: Device) {
  const page = { isVisible: new ValueNotifier(true), vibrate() {} };
  const services = createServices(device, page, new OpenedPages([]));
  expect(await _appInit(device, services)).toEqual([]);
  const prove = vi.fn(async () => true);
  services.provide(identityProofKey, { canAuthenticate: async () => true, authenticateToOpenNote: prove });
  return {
    prove,
    trackers: services.get(recordManagerKey),
    agenda: services.get(agendaItemsKey),
    todos: services.get(todoManagerKey),
    ticks: services.get(todoTicksKey),
    records: services.get(todoTrackersKey),
    toasts: services.get(toastCenterKey),
  };
}

beforeEach(() => {
  vi.spyOn(console, 'info').mockReturnValue();
});

test('records stand on their days, as their trackers look; a locked one says its name alone', async () => {
  // `await using` disposes of the device when the test ends, also if an expectation fails.
  await using device = await createTestDevice();
  const { now, today } = device.clock;
  const first = await start(device);
  const time = recordTimeOf(now);
  const run = { name: '跑步', type: '晨跑', value: '5', unit: '公里', desc: '江边' };
  // The third record has no date, so it must not turn up on any day below.
  await first.trackers.createRecords([
    new TrackerRecord({ ...run, ...time }),
    new TrackerRecord({ ...run, name: '睡眠', ...time }),
    new TrackerRecord({ name: '没有日期' }),
  ]);

  // A second start on the reopened device: what is shown from here on was read back from storage.
  const { trackers, agenda, prove } = await start(await device.reopen());
  // Keeps only entries made from records. Their titles join name, type, and value with unit: '跑步',
  // '晨跑', '5' and '公里' give '跑步 晨跑 5公里'.
  const shown = (day = today) =>
    agenda
      .viewEntriesOfRange(day, day)
      .filter(({ id }) => id.startsWith('record_'))
      .map(({ title, description, color }) => [title, description, color]);
  const teal = 0xff26a69a;
  expect(shown()).toEqual([
    ['跑步 晨跑 5公里', '江边', teal],
    ['睡眠 晨跑 5公里', '江边', teal],
  ]);
  await trackers.changeCategory('跑步', item => item.copyWith({ colorValue: 0xff00897b }));
  // Locking takes type, value and description out of the entry but leaves its colour.
  await trackers.changeCategory('睡眠', item => item.copyWith({ isLock: true }));
  expect(shown()).toEqual([
    ['跑步 晨跑 5公里', '江边', 0xff00897b],
    ['睡眠', null, teal],
  ]);
  // The unit is no longer part of what a locked entry shows, so a search must not give it away
  // either.
  expect(agenda.viewEntriesOfRange(today, today, { query: '睡眠 公里' })).toEqual([]);

  // '跑步' is not locked: its record moves to tomorrow without a proof.
  await agenda.otherItem('record_1')?.setDate?.(today.addDays(1));
  expect(prove).not.toHaveBeenCalled();
  // Two refusals are queued, one for the move and one for the first delete. The delete after them
  // gets the default answer, yes.
  prove.mockResolvedValueOnce(false).mockResolvedValueOnce(false);
  const locked = agenda.otherItem('record_2');
  await locked?.setDate?.(today.addDays(1));
  // A refused delete gives null, and the record still stands on today: the refused move left it
  // there, while '跑步' has gone to tomorrow.
  expect([await locked?.delete?.(), shown().length]).toEqual([null, 1]);
  await locked?.delete?.();
  // Today is empty after the delete that was allowed; tomorrow holds the record that was moved.
  expect([shown(), shown(today.addDays(1)).length]).toEqual([[], 1]);
  // Moving to another day changes the date and keeps the time of day.
  expect(trackers.findRecordById('1')).toMatchObject({ hour: now.hour, minute: now.minute });
  expect(agenda.otherItem('record_2')).toEqual({ item: null, goneText: '找不到追踪记录' });
});

test('a tick of a linked todo makes one record, and takes back only that', async () => {
  await using device = await createTestDevice();
  const { today } = device.clock;
  const { trackers, todos, ticks } = await start(device);
  // The project name ends in a space. The tracker is found below without it, so the name is
  // trimmed on the way.
  const trackingLink = {
    ...{
      seriesId: 's',
      projectName: '锻炼 ',
      projectRemoteId: '',
      recordType: '早',
      isCheckIn: true,
      unit: '',
    },
  };
  const todo = new TodoItem({
    ...{ id: 'todo', title: '锻炼', start: today, allDay: true, trackingLink },
    recurrence: new RecurrenceRule({ frequency: 'daily' }),
  });
  await todos.addTodo(todo);
  expect(trackers.categoryByName('锻炼')).toMatchObject({ isCheckIn: true });
  const tick = () => ticks.toggleTodoCompletion(`todo__${today.formatDateKey()}`);
  await tick();
  expect(trackers.recordsOfName('锻炼')).toMatchObject([{ type: '早', value: '', todoAutoCheckIn: true }]);
  await tick();
  expect(trackers.recordsOfName('锻炼')).toEqual([]);

  const todoOccurrenceKey = `todo:s:${today.formatDateKey().replaceAll('-', '')}`;
  await trackers.createRecord(new TrackerRecord({ name: '锻炼', todoOccurrenceKey, ...recordTimeOf(today) }));
  await tick();
  await tick();
  expect(trackers.recordsOfName('锻炼')).toMatchObject([{ type: '' }]);
});

test('a value that goes with its tick is named, and can be taken back', async () => {
  await using device = await createTestDevice();
  const { today } = device.clock;
  const { trackers, toasts, records } = await start(device);
  // The date inside the key is not the day of the record: year, month and day are given separately
  // and are those that come back at the end.
  const row = { todo_occurrence_key: 'todo:s:20260301', name: '读书', value: '33', unit: '页' };
  const day = { year: today.year, month: today.month, day: today.day };
  await records.applyTodoTrackingRecord({ ...row, ...day, todo_auto_check_in: 1 });
  // The same key with `is_deleted` takes the record back. As it held a value, the toast names it
  // and offers an action to undo.
  await records.applyTodoTrackingRecord({ ...row, is_deleted: 1 });
  expect([trackers.recordsOfName('读书'), toasts.toast.value?.text]).toEqual([
    [],
    '已删除「读书」的记录「33页」',
  ]);
  // The action is started without waiting for it, so the next line polls until the record is back
  // with its value and day.
  toasts.toast.value?.action?.run();
  await vi.waitFor(() => expect(trackers.recordsOfName('读书')).toMatchObject([{ value: '33', ...day }]));
});

test('what was ticked while no record could be stored is recorded at the next start', async () => {
  await using device = await createTestDevice();
  const waiting = { todo_occurrence_key: 'todo:s:20260301', name: '锻炼', year: 2026, month: 3, day: 1 };
  const database = new TodoDatabase(device.databases);
  await database.write([], [], database.statementsFor([{ ...waiting, todo_auto_check_in: 1 }]));
  const { trackers } = await start(device);
  // The start does not wait for rows left behind, so the record may appear a little later. Exactly
  // one is expected, and its tracker is made along with it as a check-in.
  await vi.waitFor(() => expect(trackers.recordsOfName('锻炼')).toHaveLength(1));
  expect(trackers.categoryByName('锻炼').isCheckIn).toBe(true);
});
