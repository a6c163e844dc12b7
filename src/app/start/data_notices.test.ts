/*
 * Checks the one toast into which `DataNoticeToasts` gathers its notices: what it says of repairs,
 * replaced files and unreadable data, and that unreadable data already told of stay quiet at the
 * next start. Both tests build the notices through `start` and move the device's clock by hand,
 * since unreadable data found later are told after a pause.
 */
import { expect, test } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { ToastCenter } from '../../ui_common/feedback/toast_center.ts';
import { DataNoticeToasts } from './data_notices.ts';

const events = { name: 'events.db', savedRows: 120, keptAs: 'events.db.damaged' };

/**
 * The save problem 'full' puts a sentence about saving first in each toast. `lines` cuts it off,
 * so an empty list means that nothing else was told.
 */
function start(device: TestDevice) {
  const toasts = new ToastCenter(device.clock, () => null);
  const notices = new DataNoticeToasts({ ...device, saveProblem: 'full' }, toasts);
  const named = { 'events.db': '日程', 'todos.db': '待办', 'notes.db': '便签' };
  notices.addStores(
    Object.entries(named).map(([file, name]) => ({ label: name, contents: { [file]: name } })),
  );
  const lines = () => toasts.toast.value?.text.split('\n').slice(1);
  return { notices, lines };
}

test('one message names all that is wrong with the data, also what is found out later', async () => {
  await using device = await createTestDevice();
  const { databases, preferences, clock } = device;
  await preferences.write({ weekStart: 'x', themeMode: 'x' });
  preferences.reportUnread('weekStart');
  const { notices, lines } = start(device);
  expect(lines()).toEqual(['有内容无法读取：设置 1 项。原内容保留在本机']);

  const replaced = { name: 'notes.db', savedRows: null, keptAs: 'notes.db-wal.replaced-1' };
  // The null in `savedRows` is what marks a file as replaced. The two with a number, 120 and 3,
  // share the line about damage.
  databases.repairs.value = [events, replaced, { ...events, name: 'todos.db', savedRows: 3 }];
  // Both calls use the key 'calendars', so the second sentence takes the place of the first and
  // only the count 2 is shown.
  for (const count of [1, 2]) notices.tell('calendars', `已找回 ${count} 个日历中的日程`);
  // The id '1' comes twice but counts once, which makes two items for the notes.
  for (const id of ['1', '2', '1']) databases.unread.add('notes.db', id);
  preferences.reportUnread('themeMode');
  // Unreadable data are told once 500 ms have passed without more of them.
  clock.advance(500);
  expect(lines()).toEqual([
    '已找回 2 个日历中的日程',
    '已换用放进来的数据：便签。原来最后的修改保留在本机',
    '日程文件曾经损坏，已找回 120 条；待办文件曾经损坏，已找回 3 条。原文件保留在本机',
    '有内容无法读取：便签 2 项、设置 2 项。原内容保留在本机',
  ]);
  await preferences.finishWrites();
});

test('what cannot be read is told once, not at each start', async () => {
  await using first = await createTestDevice();
  first.databases.unread.add('notes.db', '1');
  expect(start(first).lines()).toHaveLength(1);
  // The list of what was told has to be stored before the device is opened again, or the second
  // start would tell it anew.
  await first.preferences.finishWrites();

  const device = await first.reopen();
  const { lines } = start(device);
  device.databases.unread.add('notes.db', '1');
  device.clock.advance(500);
  expect(lines()).toEqual([]);
  // One new item is enough to tell of all unreadable data again, so the known note is counted
  // beside the new event.
  device.databases.unread.add('events.db', '1');
  device.clock.advance(500);
  expect(lines()).toEqual(['有内容无法读取：便签 1 项、日程 1 项。原内容保留在本机']);
  await device.preferences.finishWrites();
});
