/*
 * Drives several simulated devices of one account against a test service whose data can be copied
 * and later put back, and checks that the devices and the service agree again afterwards.
 * `copyData` gives a function that restores that copy, so its place in a test decides what is
 * lost: what was settled before it stays known to the service, what came later is known only to
 * the devices. Which device is settled before the put-back, and which comes first after it,
 * decides who holds the newer state. Most tests end in `titlesEverywhere`, which settles the
 * devices in turn and adds a new one that can learn only from the service.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import type { TestDevice } from '../../../host/testing/test_device.ts';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { keepEveryKindOfData } from '../../../tests/harness/every_kind_of_data.ts';
import { hurry } from '../../../tests/harness/hurry.ts';
import { newDevices } from '../../../tests/harness/new_devices.ts';
import { anna } from '../../../tests/harness/two_devices.ts';
import { sentForm } from '../../../tests/servers/test_service.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { cycleSyncKey } from '../../cycle/cloud/cycle_sync.ts';
import { CyclePeriod } from '../../cycle/rules/cycle_period.ts';
import { cycleManagerKey } from '../../cycle/store/cycle_manager.ts';
import { defaultAccountId, defaultCategoryId } from '../../events/calendars/built_in_calendars.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { calendarDeleter } from '../../events/calendars/calendar_deleter.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { TodoItem } from '../../events/model/todo_item.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { HttpError } from '../../platform/http.ts';
import { todoAccountStoreKey } from '../../todos/store/todo_account_store.ts';
import { TodoDatabase } from '../../todos/store/todo_database.ts';
import { defaultTodoAccountId } from '../../todos/store/todo_list.ts';
import { recordManagerKey } from '../../trackers/data/record_manager.ts';
import { TrackerRecord } from '../../trackers/data/tracker_record.ts';
import { ToastCenter } from '../../ui_common/feedback/toast_center.ts';

/**
 * The array is taken out once, so a device started later is seen here because it joins this same
 * array. `titlesEverywhere` and `devices.at(-1)` count on that.
 */
const cloud = newDevices(anna);
const { devices } = cloud;

// The `void` matters: `mockReturnValue` gives back the spy, which is a function, and vitest would
// call a function returned from `beforeEach` as a clean-up.
beforeEach(() => void vi.spyOn(console, 'error').mockReturnValue());

async function startDevice(options?: Parameters<typeof cloud.start>[0]): Promise<CloudDevice> {
  const device = await cloud.start(options);
  await device.signIn(...anna);
  return device;
}

const add = ({ todos }: CloudDevice, ...titles: readonly string[]) =>
  Promise.all(titles.map(title => todos.addTodo(new TodoItem({ id: title, title }))));
const rename = ({ todos }: CloudDevice, id: string, title: string) =>
  todos.updateTodo(id, todo => todo.copyWith({ title }));
/**
 * Cycle data has a sync call of its own, which the tests make in addition to `settle`.
 */
const syncPeriods = ({ device, services }: CloudDevice) =>
  hurry(device, services.get(cycleSyncKey).syncCycleData());
const titlesOn = ({ todos }: CloudDevice) => todos.todos.map(({ title }) => title).sort();

/** The titles on all devices, and on a new one that knows only what the service has. */
async function titlesEverywhere(): Promise<readonly string[]> {
  // The new device joins `devices`, so it takes part in the rounds below and its titles are
  // compared like the others'.
  await startDevice();
  // There are as many rounds as devices. With three devices each settles three times, so what the
  // last one sends in the first round can still reach the first one in the next, and an answer to
  // that can travel back.
  for (const _ of devices) {
    for (const device of devices) {
      await device.settle();
      // The service may have been put back to before the sign-in of this device.
      if (device.users.isSessionExpired) await device.signIn(...anna);
    }
  }
  // The comparison is made here, so a test that checks the returned titles has checked them for
  // the whole set of devices.
  const [titles = [], ...others] = devices.map(titlesOn);
  for (const other of others) expect(other).toEqual(titles);
  return titles;
}

test('a service that was put back to before all data gets them again, of whatever kind', async () => {
  // Taken before any device has started, so putting it back takes away even the sign-in. That is
  // why the device signs in again below.
  const putBack = await cloud.service.copyData();
  const device = await startDevice({ prepare: keepEveryKindOfData });
  device.services.get(appSettingsKey).change({ enableCloudSync: true, cloudSyncModules: {} });
  await device.settle();
  await syncPeriods(device);
  const reported = await cloud.service.reportedReminders();
  // Without this, the poll further down could pass by comparing two empty lists.
  expect(reported).not.toEqual([]);
  await putBack();
  await device.signIn(...anna);
  await device.settle();
  await syncPeriods(device);
  await expect.poll(() => cloud.service.reportedReminders()).toEqual(reported);

  const other = await startDevice();
  other.services.get(appSettingsKey).change({ enableCloudSync: true, cloudSyncModules: {} });
  await other.settle();
  await syncPeriods(other);
  // One line for each record that has an id at the service, of the kinds the engine handles, plus
  // the cycle rows. As the remote id is part of the line, two devices agree only if they hold the
  // same rows of the service, not merely records with equal titles.
  const sentBy = ({ queue, engine, services }: CloudDevice) => [
    ...queue.allKinds.flatMap(kind =>
      engine.kindOf(kind.entityType)
        ? [...kind.records()].flatMap(record =>
            kind.remoteIdOf(record) && kind.titleOf(record) !== '晨会'
              ? `${kind.entityType} ${kind.titleOf(record)} ${kind.remoteIdOf(record)}`
              : [],
          )
        : [],
    ),
    ...services.get(cycleManagerKey).rowsOfCloud.map(({ entityKey, remoteId }) => `${entityKey} ${remoteId}`),
  ];
  expect(sentBy(other).sort()).toEqual(sentBy(device).sort());
});

test('what was made, changed and deleted since the copy holds, whoever comes first', async () => {
  const [a, b] = [await startDevice(), await startDevice()];
  await add(a, 'rent', 'flowers', 'dentist', 'milk');
  for (const device of [a, b]) await device.settle();
  const putBack = await cloud.service.copyData();

  // The other device gets to see this title, but not the one for June. It later comes first with
  // the older of the two.
  await rename(a, 'rent', 'rent for May');
  for (const device of [a, b]) await device.settle();
  // The other device sees nothing of what follows.
  await rename(a, 'rent', 'rent for June');
  await rename(a, 'milk', 'oat milk');
  await a.todos.deleteTodo('dentist');
  await add(a, 'piano');
  await a.settle();
  await putBack();

  await add(b, 'shoes');
  // Made without knowledge of 'oat milk' and later than it, so this title is the one expected to
  // hold.
  await rename(b, 'milk', 'soy milk');
  await b.settle();
  // The new title had not been sent when the service was put back.
  await rename(a, 'piano', 'piano at four');
  // 'dentist' is missing though the other device and the copy still had it, and 'piano' is there
  // though only the first device knew it. 'rent for June' has replaced the title for May that the
  // other device held.
  expect(await titlesEverywhere()).toEqual([
    'flowers',
    'piano at four',
    'rent for June',
    'shoes',
    'soy milk',
  ]);

  await rename(b, 'flowers', 'roses');
  await b.todos.deleteTodo('shoes');
  await b.settle();
  // The same copy goes back a second time, so 'dentist' and the first titles are at the service
  // again. The first device has not been settled since 'shoes' was deleted, and it must not bring
  // them back.
  await putBack();
  await a.kill();
  expect(await titlesEverywhere()).toEqual(['piano at four', 'rent for June', 'roses', 'soy milk']);
});

const tick = ({ todos }: CloudDevice, isCompleted: boolean) =>
  todos.updateTodo('rent', todo => todo.copyWith({ isCompleted }));

/**
 * Each row has a name and two steps. Both devices see the first step; the second is settled on the
 * first device alone, after the service has started again.
 */
const twice: readonly [string, ...((device: CloudDevice) => Promise<unknown>)[]][] = [
  ['renamed twice', a => rename(a, 'rent', 'May'), a => rename(a, 'rent', 'June')],
  ['renamed and deleted', a => rename(a, 'rent', 'May'), a => a.todos.deleteTodo('rent')],
  ['ticked and renamed', a => tick(a, true), a => rename(a, 'rent', 'June')],
  ['ticked and open again', a => tick(a, true), a => tick(a, false)],
];
// Each of the four rows is run with both places, which makes eight tests. The names in the title
// are filled in from the object.
test.each(twice.flatMap(([what, ...steps]) => ['first', 'last'].map(place => ({ what, steps, place }))))(
  'what was $what, before and after a new start of the service, stays so, though who has seen less comes $place',
  async ({ steps: [first, second], place }) => {
    const [a, b] = [await startDevice(), await startDevice()];
    await add(a, 'rent');
    for (const device of [a, b]) await device.settle();
    const putBack = await cloud.service.copyData();
    await first?.(a);
    for (const device of [a, b]) await device.settle();
    await cloud.service.restart();
    await second?.(a);
    await a.settle();
    const statesOn = ({ todos }: CloudDevice) =>
      todos.todos.map(({ title, isCompleted }) => [title, isCompleted]);
    // Read before the service is put back, from the device that has seen both steps. For 'renamed
    // and deleted' it is an empty list.
    const wanted = statesOn(a);
    await putBack();
    // With 'first', the device that knows only the first step reaches the service before the one
    // that knows both.
    for (const device of place === 'first' ? [b, a] : [a, b]) await device.settle();
    await titlesEverywhere();
    expect(devices.map(statesOn)).toEqual(devices.map(() => wanted));
  },
);

test('what others have changed since the copy is merged with what was lost', async () => {
  const [a, b] = [await startDevice(), await startDevice()];
  const eventsOf = ({ services }: CloudDevice) => services.get(eventManagerKey);
  const june = (day: number, hour: number) => DateTime.wall(2025, 6, day, hour);
  await add(a, 'rent');
  await eventsOf(a).addEvent(
    new CalendarEvent({ id: 'dentist', title: 'dentist', start: june(20, 9), end: june(20, 10) }),
  );
  for (const device of [a, b]) await device.settle();
  const putBack = await cloud.service.copyData();
  // The two devices change overlapping fields from the same starting point: the title here,
  // completion on the other device, and the description on both.
  await a.todos.updateTodo('rent', todo => todo.copyWith({ title: 'rent for June', description: 'by card' }));
  await eventsOf(a).saveEvent('dentist', event => event.copyWith({ start: june(21, 14), end: june(21, 15) }));
  await a.settle();
  await putBack();
  await b.todos.updateTodo('rent', todo => todo.copyWith({ description: 'in cash', isCompleted: true }));
  await eventsOf(b).saveEvent('dentist', event => event.copyWith({ star: true }));
  // This device comes first after the put-back, so the other one finds a newer row at the service
  // when it brings its own change.
  await b.settle();
  expect(await titlesEverywhere()).toEqual(['rent for June']);
  for (const device of devices) {
    // Where both have changed the same, the later change holds.
    expect(device.todos.getTodo('rent')).toMatchObject({ description: 'in cash', isCompleted: true });
    // An event that is missing gives two undefined values, so the comparison below fails instead
    // of the reading of its fields.
    const { star, start } = eventsOf(device).getEvent('dentist') ?? {};
    expect([star, start?.toIso()]).toEqual([true, june(21, 14).toIso()]);
  }
});

test('an event stays that was put into a calendar whose deletion the service had lost', async () => {
  const [a, b] = [await startDevice(), await startDevice()];
  const calendars = a.services.get(calendarAccountManagerKey);
  await calendars.addCategory(
    new CalendarCategory({ id: 'trip', name: '旅行', accountId: defaultAccountId }),
  );
  const addEvent = ({ services }: CloudDevice, id: string) =>
    services.get(eventManagerKey).addEvent(new CalendarEvent({ id, title: id, categoryId: 'trip' }));
  await addEvent(a, 'train');
  for (const device of [a, b]) await device.settle();
  const putBack = await cloud.service.copyData();
  await calendarDeleter(a.services).deleteCalendarCategory('trip');
  await a.settle();
  await putBack();
  // This device has not heard of the deletion, so the calendar still exists for it.
  await addEvent(b, 'museum');
  await b.settle();
  await titlesEverywhere();
  for (const { services } of devices) {
    const left = services.get(eventManagerKey).events.map(({ id, categoryId }) => [id, categoryId]);
    // 'train' went with its calendar. 'museum' was added by someone who did not know of the
    // deletion, so it is kept and moves to the default calendar.
    expect(left).toEqual([['museum', defaultCategoryId]]);
  }
});

test('a deleted tracker stays deleted, with all its records', async () => {
  const [a, b] = [await startDevice(), await startDevice()];
  const trackersOf = ({ services }: CloudDevice) => services.get(recordManagerKey);
  const at = { year: 2025, month: 6, day: 17, hour: 7, minute: 5 };
  await trackersOf(a).createRecords([new TrackerRecord({ ...at, name: '体重', value: '61' })]);
  for (const device of [a, b]) await device.settle();
  const putBack = await cloud.service.copyData();
  await trackersOf(a).deleteItem('体重');
  // Both devices take in the deletion, so after the put-back the old record is left only at the
  // service.
  for (const device of [a, b]) await device.settle();
  await putBack();
  await titlesEverywhere();
  for (const device of devices) {
    expect([trackersOf(device).records, trackersOf(device).categories]).toEqual([[], []]);
  }
});

test('what was deleted since the copy stays deleted, though a device that has missed it comes last', async () => {
  const listsOf = ({ services }: CloudDevice) => services.get(todoAccountStoreKey);
  const [a, b] = [await startDevice(), await startDevice()];
  const putBack = await cloud.service.copyData();
  await add(a, 'rent', 'piano');
  for (const device of [a, b]) await device.settle();
  await a.todos.deleteTodo('piano');
  // Every device starts with this list, and the service had never heard of it.
  await listsOf(a).deleteList({ accountId: defaultTodoAccountId, id: 'work' });
  await a.settle();
  await putBack();
  await a.settle();
  expect(await titlesEverywhere()).toEqual(['rent']);
  const names = devices.map(device => listsOf(device).allTodoLists.map(({ name }) => name));
  // The new device starts with the 'work' list as well, so the deletion has to reach it through
  // the service.
  expect(names).toEqual(devices.map(() => ['收集箱', '个人']));
});

test('what others have made since the copy was not deleted by a device that was cut off before it has come', async () => {
  const [a, b] = [await startDevice(), await startDevice()];
  const putBack = await cloud.service.copyData();
  for (const title of ['rent', 'flowers', 'piano']) {
    await add(a, title);
    await a.settle();
  }
  await putBack();
  await add(b, 'dentist');
  await b.settle();
  const { http } = a.device;
  // Bound before the spy takes its place, as the replacement below still has to send for real.
  const send = http.send.bind(http);
  const sent: string[] = [];
  vi.spyOn(http, 'send').mockImplementation(async request => {
    const isNext =
      sent.some(url => url.includes('/sync/return')) && /batch_pull.*todo_last/.test(request.url);
    // The real sending is restored before the error is thrown, so exactly one request fails and a
    // later attempt gets through.
    if (isNext) vi.mocked(http.send).mockImplementation(send);
    if (isNext) throw new HttpError('unreachable', 'There is no network');
    sent.push(request.url);
    return send(request);
  });
  await a.settle();
  // Shows that the cut really happened; otherwise the test would pass without having tried it.
  expect(vi.mocked(http.send).getMockImplementation()).toBe(send);
  expect(await titlesEverywhere()).toEqual(['dentist', 'flowers', 'piano', 'rent']);
});

test('whoever signs out before the app has noticed anything finds all again', async () => {
  const a = await startDevice();
  const putBack = await cloud.service.copyData();
  await add(a, 'rent', 'flowers');
  await a.settle();
  await putBack();
  // Has to come before the sign-out, which empties the device, as the check below shows. The
  // device has not been settled since the put-back, so this call is what finds the loss.
  expect(await hurry(a.device, a.engine.giveBack())).toBe(true);
  await a.users.signOut();
  expect(titlesOn(a)).toEqual([]);
  await a.signIn(...anna);
  expect(await titlesEverywhere()).toEqual(['flowers', 'rent']);
});

test.each([1, 2])(
  'what was made again, since no answer came before the service was put back (%i), is there once',
  async times => {
    const [a, b] = [await startDevice(), await startDevice()];
    await add(a, 'rent');
    for (const device of [a, b]) await device.settle();
    const putBack = await cloud.service.copyData();
    // The service takes the push, as the other device can rename 'piano' below, but the sender
    // gets no answer and cannot know it.
    cloud.service.fault('lost', { path: '/sync/push', times: 1 });
    await add(a, 'piano');
    await a.queue.persistAndProcess();
    await a.queue.whenQuiet();
    await b.settle();
    await rename(b, 'piano', 'piano at four');
    await b.settle();
    await putBack();
    if (times > 1) {
      // The todo gets another id, and this device hears of that before any answer.
      const end = cloud.service.fault('lost', { path: '/sync/push' });
      a.device.clock.advance(300_000);
      for (const _ of [1, 2]) {
        await hurry(a.device, a.engine.pullAll());
        await a.queue.whenQuiet();
      }
      end();
      await putBack();
      await b.settle();
    }
    await a.settle();
    expect(await titlesEverywhere()).toEqual(['piano at four', 'rent']);
  },
);

test('a row that was damaged on its way comes again', async () => {
  const [a, b] = [await startDevice(), await startDevice()];
  await add(a, 'rent', 'flowers');
  await a.settle();
  cloud.service.fault('bad_row', { kind: 2, times: 1 });
  // Pulled directly, so that the notice can be read before `settle` brings the row again.
  await b.engine.pullAll();
  expect(b.engine.pullNotice).toBe('部分待办暂未处理，原始数据已保留，下次同步重新检查');
  await b.settle();
  expect(titlesOn(b)).toEqual(['flowers', 'rent']);
});

test.each<[string, (device: TestDevice) => Promise<void>]>([
  ['is gone', ({ databases }) => databases.remove('todos.db')],
  [
    'was damaged and mended',
    async ({ databases }) => {
      await new TodoDatabase(databases).write([], ['rent']);
      databases.addRepair({ name: 'todos.db', savedRows: 1, keptAs: 'todos.db.damaged' });
    },
  ],
])('what a device has lost comes back from the cloud when its file %s', async (_, harm) => {
  const device = await startDevice();
  await add(device, 'rent', 'flowers');
  await device.settle();
  // Set on the prototype, so it also hears a toast center that is made after the device was
  // killed.
  const told = vi.spyOn(ToastCenter.prototype, 'showToast');
  await device.kill(harm);
  await device.settle();
  expect(titlesOn(device)).toEqual(['flowers', 'rent']);
  expect(told.mock.calls.map(([text]) => text).join()).toMatch(/本机缺少的 [12] 条内容已从云端找回/);
  // What came back must still belong to its row at the service, or the deletion would not reach
  // the other devices.
  await device.todos.deleteTodo('rent');
  expect(await titlesEverywhere()).toEqual(['flowers']);
});

// Both texts fill the title; the test itself takes only the first and derives from it what to
// expect.
test.each([
  ['is another one', 'keeps all, and it goes up'],
  ['has deleted the account', 'has nothing of what was deleted'],
])('whoever has the same address again where the service %s %s', async state => {
  const isDeleted = state === 'has deleted the account';
  const [a, b] = [await startDevice(), await startDevice()];
  await add(a, 'rent', 'flowers');
  for (const device of [a, b]) await device.settle();
  await a.services.get(cycleManagerKey).savePeriod(new CyclePeriod({ start: DateTime.wall(2025, 6, 1) }));
  await syncPeriods(a);
  await rename(a, 'rent', 'rent for June');
  await a.settle();
  if (isDeleted) {
    const token = await cloud.service.logIn(...anna);
    await cloud.service.ask('POST /user/delete', { password: sentForm(anna[1]) }, token);
  } else await cloud.service.loseData();
  // Makes the devices ask the service, which is how they learn that their session no longer holds.
  for (const device of [a, b]) await device.users.refreshUserInfo();
  expect(a.users.isSessionExpired).toBe(true);

  await cloud.service.signUp(...anna);
  await b.signIn(...anna);
  await add(b, 'shoes');
  await b.settle();
  await a.signIn(...anna);
  // In the first case the service is empty, and the title for June comes from the first device,
  // the only one settled since that change. In the second, only what was added after the new
  // sign-up remains.
  expect(await titlesEverywhere()).toEqual(isDeleted ? ['shoes'] : ['flowers', 'rent for June', 'shoes']);
  // The first device goes before the new one, which can have the period only from the service.
  for (const device of [a, devices.at(-1) ?? a]) {
    await syncPeriods(device);
    expect(device.services.get(cycleManagerKey).periods).toHaveLength(isDeleted ? 0 : 1);
  }
});
