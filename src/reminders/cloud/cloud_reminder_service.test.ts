/*
 * Runs the code that reports reminders against a test service and compares what that holds with
 * what was planned. Each start of the app works on the one device of the test, so the stored list
 * outlives the app as it would a restart. Plans are written as short names, which become reminders
 * for the app and the lines expected from the service. The app's listeners are not started, so a
 * plan is told when a test calls for it or when a retry falls due.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import type { FaultName, FaultOptions } from '../../../service/faults/faults.ts';
import { Deadline, deadlyDevice } from '../../../tests/harness/deadly_device.ts';
import { sentForm, TestService } from '../../../tests/servers/test_service.ts';
import { noEffects } from '../../app_state/effects.ts';
import { AppSettings } from '../../app_state/settings/app_settings.ts';
import { ChangeNotifier, RevisionCounter } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { SyncQueueDatabase } from '../../cloud/queue/sync_queue_database.ts';
import { UserManager } from '../../cloud/session/user_manager.ts';
import type { PreferenceChanges } from '../../platform/preferences.ts';
import type { SourceReminder } from '../plan/reminder_source.ts';
import { CloudReminderService } from './cloud_reminder_service.ts';

const anna = ['anna@example.com', 'secret'] as const;
const minute = 60_000;

let service: TestService;
let device: TestDevice;

beforeEach(async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  service = await TestService.start({ clock: { instant: DateTime.wall(2025, 6, 18, 9).instant } });
  await service.signUp(...anna);
  device = await createTestDevice({ service: service.address });
  const { users } = await startApp();
  const fields = { email: anna[0], password: sentForm(anna[1]) };
  await users.applySignInResponse((await users.postJson('/user/login/email', fields)).data ?? {});
});
afterEach(async () => {
  await device.dispose();
  await service[Symbol.asyncDispose]();
});

/** The part of the app that tells the service. It ends at the deadline. */
async function startApp(deadline = new Deadline()) {
  const { preferences, clock } = device;
  const write = (changes: PreferenceChanges) => deadline.pass(() => preferences.write(changes));
  const own = {
    ...deadlyDevice(device, deadline),
    preferences: Object.assign(Object.create(preferences), { write }),
  };
  const settings = new AppSettings(own.preferences, clock);
  const users = new UserManager({ device: own, address: service.address, settings, effects: noEffects });
  // Time stands still here, and the throttle would wait for it.
  Object.assign(users.api, { throttle: { run: (_: number, __: number, send: () => unknown) => send() } });
  await users.load();
  const notifications = {
    planned: new RevisionCounter(),
    upcoming: null as readonly SourceReminder[] | null,
    lacks: (kind: string) => kind === 'course',
  };
  const [changes, losses] = [new ChangeNotifier(), new ChangeNotifier()];
  const engine = { changes, losses, isPulling: false, pullAll: vi.fn(async () => {}) };
  const queue = { database: new SyncQueueDatabase(own.databases), waiting: [] };
  const sendLater = vi.fn(() => true);
  const reminders = new CloudReminderService({
    ...{ device: own, settings, users, queue, engine, notifications },
    push: () => ({ sendLater }),
  });
  const plan = (names: readonly string[]) => {
    notifications.upcoming = names.map(remind);
    return reminders.reconcile();
  };
  return { users, settings, engine, reminders, plan, sendLater };
}

/** "a5" rings in five minutes, for the item a. */
function remind(name: string): SourceReminder {
  const time = timeOf(name);
  const item = {
    clientId: name.charAt(0),
    type: 'todo',
    remoteId: '',
    description: '',
    timezone: '',
    version: '',
  } as const;
  return {
    id: name.charAt(0),
    time,
    reading: null,
    title: name.charAt(0),
    body: '',
    payload: name.charAt(0),
    isContinuous: false,
    item,
  };
}

/**
 * Counts from the present instant of the clock, so a reminder's name changes as time passes: after
 * six minutes, what was b7 is b1.
 */
function timeOf(name: string): number {
  return device.clock.instant + Number(name.slice(1)) * minute;
}

function shown(names: readonly string[]): readonly string[] {
  return names.map(name => `${name.charAt(0)} ${timeOf(name)}`).toSorted();
}

/** More than one request takes, some of them of one item. */
const many = Array.from({ length: 60 }, (_, index) => `${'fgh'.charAt(index % 3)}${index + 1}`);

test('cut off at each of its waits, the list is as it should be after the next start', async () => {
  const plans = [
    ['a5', 'a6', 'b7', ...many],
    ['a5', 'b8', 'c9'],
  ] as const;
  let last = 0;
  // `last` is the number of waits that the app lives through, and grows until the plan is done
  // before the cut. Even numbers go from the long plan to the short one and odd ones back, so that
  // growing and shrinking lists are both cut.
  for (let isWhole = false; !isWhole; last++) {
    const [before = [], after = []] = last % 2 === 0 ? plans : plans.toReversed();
    await (await startApp()).plan(before);
    const deadline = new Deadline(last);
    const { plan } = await startApp(deadline);
    deadline.start();
    isWhole = await Promise.race([deadline.dead.then(() => false), plan(after).then(() => true)]);
    // Items are noted with `told` null before their request leaves, and that matches no plan. So
    // this start tells them again, whether or not the service had heard.
    await (await startApp()).plan(after);
    expect(await service.reportedReminders(), `after ${last} waits`).toEqual(shown(after));
  }
  // Makes sure that the cuts fell inside the work: at least 15 runs ended before their plan was
  // done.
  expect(last).toBeGreaterThan(15);
});

test('only what has changed is sent, and what has passed is no change', async () => {
  const { plan } = await startApp();
  await plan(['a5', 'b7', 'b9', 'd9', 'e9']);
  device.http.requests.length = 0;
  device.clock.advance(6 * minute);
  // The same plan six minutes on: a5 has passed, b7 is b1, and b9, d9 and e9 are b3, d3 and e3.
  // Passed times are left out on both sides of the comparison, so nothing differs.
  await plan(['b1', 'b3', 'd3', 'e3']);
  expect(device.http.requests.map(({ url }) => url)).toEqual([]);
  // The item b now rings at another time and c is new, so both are reported; d and e are withdrawn
  // before that in one request. The item a is not among them, as nothing of it was still ahead.
  await plan(['b2', 'c3']);
  const sent = device.http.requests.map(({ url, body }) => [url.split('/').at(-1), JSON.parse(String(body))]);
  expect(sent).toMatchObject([
    ['cancel_batch', { client_ids: ['d', 'e'] }],
    ['report', { reminders: [{ client_id: 'b' }, { client_id: 'c' }] }],
  ]);
});

const report = { path: '/reminders/report', times: 1 };

test.each<[FaultName, FaultOptions]>([
  ['lost', report],
  ['unreachable', report],
  ['garbled', report],
  ['refused', { ...report, status: 503 }],
  ['refused', { ...report, errcode: 409 }],
])('what went wrong is told again a minute later: %s %o', async (...fault) => {
  const { plan, engine } = await startApp();
  service.fault(...fault);
  await plan(['a5']);
  // The first retry waits 2 ** 0 = 1 minute. It starts from the timer and leaves no promise to
  // await, hence the poll; a5 is a4 by then.
  device.clock.advance(minute);
  await expect.poll(() => service.reportedReminders()).toEqual(shown(['a4']));
  // Only the answer 409 asks for a pull, and only while no earlier try has failed.
  expect(engine.pullAll).toHaveBeenCalledTimes(fault[1].errcode ? 1 : 0);
});

test('an earlier service, which takes the first day of a series alone, is told each day', async () => {
  const { plan } = await startApp();
  // 1445 is 5 + 1440 minutes and 2885 is 5 + 2880: the same time on three days. That is sent first
  // as one row with `days`, then as three rows.
  const daily = ['a5', 'a1445', 'a2885'];
  const end = service.fault('old_service');
  device.http.requests.length = 0;
  await plan(daily);
  const sent = device.http.requests.map(({ body }) => JSON.parse(String(body)).reminders);
  expect(sent).toMatchObject([[{ days: [1, 2] }], daily.map(name => ({ trigger_time: timeOf(name) }))]);
  end();
  await plan(daily);
  expect(device.http.requests).toHaveLength(2);
});

test('what is not synced any more is taken back, also with the account', async () => {
  const { plan, settings, reminders, users, sendLater } = await startApp();
  await plan(['a5', 'b7']);
  settings.change({ enableCloudSync: false });
  await reminders.reconcile();
  expect(await service.reportedReminders()).toEqual([]);
  settings.change({ enableCloudSync: true });
  await reminders.reconcile();
  expect(await service.reportedReminders()).toEqual(shown(['a5', 'b7']));

  const userId = users.currentUser?.id ?? 0;
  const end = service.fault('unreachable');
  // Withdrawing b fails here, so the requests that were left for later must stay.
  await plan(['a5']);
  expect(sendLater).not.toHaveBeenLastCalledWith([]);
  await reminders.withdrawForAccount(userId, users.tokenFor(users.api.buildUserUrl('')));
  end();
  expect(sendLater).toHaveBeenLastCalledWith([]);
  // The withdrawal did not arrive, but both items were noted as open before it was tried. That is
  // why the empty plan below cancels them.
  expect(await service.reportedReminders()).toHaveLength(2);
  // Somebody comes back whose items are gone here.
  await plan([]);
  expect(await service.reportedReminders()).toEqual([]);
});
