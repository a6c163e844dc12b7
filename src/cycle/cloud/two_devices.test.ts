/*
 * Runs two simulated devices, a and b, against a test service that is started anew for each test.
 * Most tests change records on one or both devices, often while a fault cuts the connection, then
 * sync in a stated order and compare what the devices show. Time is simulated, so a sync only gets
 * on while problemOf moves the device's clock. Days are offsets from a device's today, which keeps
 * expectations free of real dates.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { FaultName, FaultOptions } from '../../../service/faults/faults.ts';
import { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { syncPeriodsAtRandom } from '../../../tests/harness/sync_periods.ts';
import { TestService } from '../../../tests/servers/test_service.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { formatCyclePeriodDates } from '../rules/cycle_statistics.ts';
import { buildAnswerPlan } from '../rules/day_answer.ts';
import { cycleManagerKey } from '../store/cycle_manager.ts';
import { cycleSyncKey } from './cycle_sync.ts';

const anna = ['anna@example.com', 'secret'] as const;

let service: TestService;
let a: CloudDevice;
let b: CloudDevice;

beforeEach(async () => {
  // Keeps the output quiet and also records the calls, which the first test searches for words
  // about periods.
  vi.spyOn(console, 'info').mockReturnValue();
  service = await TestService.start();
  await service.signUp(...anna);
  a = await CloudDevice.start(service);
  b = await CloudDevice.start(service);
});
afterEach(async () => {
  await a[Symbol.asyncDispose]();
  await b[Symbol.asyncDispose]();
  await service[Symbol.asyncDispose]();
});

const cyclesOf = ({ services }: CloudDevice) => services.get(cycleManagerKey);
const syncOf = ({ services }: CloudDevice) => services.get(cycleSyncKey);

/**
 * Syncs and gives the problem left afterwards. syncCycleData reports failures through `problem`
 * instead of rejecting, so the interval is cleared without a finally.
 */
async function problemOf(device: CloudDevice): Promise<string | null> {
  // Time goes on, since one request waits for the other.
  const passing = setInterval(() => device.device.clock.advance(100), 5);
  await syncOf(device).syncCycleData();
  clearInterval(passing);
  return syncOf(device).problem;
}

/**
 * Syncs the devices one after the other, so the order counts: with (a, b, a), b takes in what a
 * sent, and the second turn of a fetches what b added.
 */
async function sync(...devices: readonly CloudDevice[]) {
  for (const device of devices) expect(await problemOf(device)).toBeNull();
}

/** A day, counted from today. */
const dayOf = (device: CloudDevice, day: number) => device.device.clock.today.addDays(day);
/**
 * The plan is built from what the device holds at this moment, so an answer depends on the records
 * and answers before it.
 */
const answer = (device: CloudDevice, day: number, isYes: boolean) =>
  cyclesOf(device).applyDayAnswer(buildAnswerPlan(dayOf(device, day), isYes, cyclesOf(device)));
const note = (device: CloudDevice, day: number, notes: string) =>
  cyclesOf(device).saveDayRecord(dayOf(device, day), { flowLevel: 0, painLevel: 0, symptoms: [], notes });

/**
 * Reduces a device to plain text that can be compared with another's. A day reads "offset answer
 * notes", with null for a day never answered, and trim drops the gap left by empty notes. Sorting
 * is by text, so -10 comes before -28.
 */
function shown(device: CloudDevice) {
  const { periods, dayRecords, estimate } = cyclesOf(device);
  return {
    periods: periods.map(period => `${formatCyclePeriodDates(period)} ${period.notes}`.trim()),
    days: dayRecords
      .map(({ date, notes, menstruating }) =>
        `${date.daysSince(device.device.clock.today)} ${menstruating} ${notes}`.trim(),
      )
      .sort(),
    next: estimate.nextStart?.formatDateKey(),
  };
}

test('the same period recorded on two devices becomes one, with all notes, and the forecast goes on', async () => {
  await a.signIn(...anna);
  await b.signIn(...anna);
  // With the service out of reach, both devices record without knowing of each other, which forces
  // a real merge later.
  const connect = service.fault('unreachable');
  for (const [device, day, notes] of [
    [a, -1, '头疼'],
    [b, 0, '早睡'],
  ] as const) {
    await cyclesOf(device).savePeriod(new CyclePeriod({ start: dayOf(device, day), notes }));
    await note(device, 0, notes);
  }
  await answer(b, 0, true);
  connect();
  await sync(a, b, a);
  const joined = shown(a);
  // The notes may be joined in either order, but both must be there, in a single period that is
  // still going on.
  expect(joined.periods).toEqual([expect.stringMatching(/进行中 (头疼\n早睡|早睡\n头疼)$/)]);
  expect(joined.days).toEqual([expect.stringMatching(/^0 true (头疼\n早睡|早睡\n头疼)$/)]);
  // Day 27 is 28 days after the start at -1, the earlier of the two recorded starts.
  expect(joined.next).toBe(dayOf(a, 27).formatDateKey());
  expect(shown(b)).toEqual(joined);

  expect(JSON.stringify(vi.mocked(console.info).mock.calls)).not.toMatch(/经期|周期|cycle/i);

  // Answering no for today ends the running period, and that must reach the other device too.
  await answer(b, 0, false);
  await sync(b, a);
  expect(shown(a)).toMatchObject({
    periods: [expect.not.stringContaining('进行中')],
    days: [expect.stringMatching(/^0 false/)],
  });
});

test('what one device changes of a day does not undo what the other has noted of it', async () => {
  await a.signIn(...anna);
  await b.signIn(...anna);
  await answer(a, -3, true);
  await note(a, -1, '头疼');
  await answer(a, -1, true);
  await sync(a, b);
  const connect = service.fault('unreachable');
  // Both devices now change day -1 while apart: a changes the answer, b the notes. The merged day
  // has to keep false from a and the longer note from b.
  await answer(a, -1, false);
  await note(b, -1, '头疼，早睡');
  await note(b, -2, '');
  connect();
  await sync(b, a, b);
  expect(shown(a).days).toContain('-1 false 头疼，早睡');
  expect(shown(b)).toEqual(shown(a));
});

test('what was recorded before the sign-in joins the account when the user wants it', async () => {
  await a.signIn(...anna);
  const start = dayOf(a, -30);
  await cyclesOf(a).savePeriod(new CyclePeriod({ start, end: start.addDays(4) }));
  await note(a, -28, '头疼');
  await sync(a);
  // Before sign-in, b records periods at days -28 to -24 and -60 to -56. The first overlaps the
  // account's period from -30 to -26, the second is free.
  for (const day of [start.addDays(2), start.addDays(-30)]) {
    await cyclesOf(b).savePeriod(new CyclePeriod({ start: day, end: day.addDays(4) }));
  }
  // The account already has a note for day -28 but none for -10. Together with the two periods,
  // that makes four guest records, of which two can move and two must stay.
  for (const day of [-28, -10]) await note(b, day, '早睡');

  await b.signIn(...anna);
  await cyclesOf(b).whenLoaded();
  expect([shown(b).periods, cyclesOf(b).pendingGuestRecords.length]).toEqual([[], 4]);
  const { accountKey } = cyclesOf(b);
  const connect = service.fault('unreachable');
  // Merging needs a completed sync first, since only then is it known which places the account has
  // taken. Offline it is refused, and the same call succeeds once the service is back.
  await expect(syncOf(b).mergeGuestRecords(accountKey)).rejects.toThrow('暂时无法核对云端记录');
  connect();
  expect(await syncOf(b).mergeGuestRecords(accountKey)).toEqual({ merged: 2, kept: 2 });
  await sync(b, a);
  expect(shown(a).periods).toHaveLength(2);
  expect(shown(a).days).toEqual(['-10 null 早睡', '-28 null 头疼']);
  expect(shown(b)).toEqual(shown(a));

  await b.users.signOut();
  // After sign-out the manager's account key is no longer the one passed in, so the check before
  // any sync refuses.
  await expect(syncOf(b).mergeGuestRecords(accountKey)).rejects.toThrow('账号已切换，请重新打开');
  await cyclesOf(b).whenLoaded();
  expect(shown(b).days).toEqual(['-28 null 早睡']);
});

test('the reminder of an account is mailed once, in words that say nothing, and not after the period has come', async () => {
  // The service reads this object, so setting `instant` moves its time without touching the clocks
  // of the devices.
  const clock = { instant: a.device.clock.instant };
  await using past = await TestService.start({ clock });
  await past.signUp(...anna);
  await using one = await CloudDevice.start(past);
  await using other = await CloudDevice.start(past);
  const start = dayOf(one, -20);
  for (const device of [one, other]) await device.signIn(...anna);
  const timeOf = (device: CloudDevice) => cyclesOf(device).privateReminder?.time ?? 0;
  /** Waits until the service has the reminder of each device, and no other. */
  const reportedBy = (...devices: readonly CloudDevice[]) =>
    expect
      .poll(
        async () => {
          // Plans are made after a while.
          for (const device of devices) await device.catchUp();
          return (await past.reportedReminders()).map(text => Number(text.split(' ')[1]));
        },
        { timeout: 20_000 },
      )
      .toEqual([timeOf(one), timeOf(other)].sort());
  await cyclesOf(one).savePeriod(new CyclePeriod({ start, end: start.addDays(4) }));
  await cyclesOf(one).saveReminderSettings({ reminders: true });
  await sync(one, other);
  await reportedBy(one, other);
  clock.instant = timeOf(one);
  // Both devices have reported a reminder, yet one mail goes out, and its text does not mention
  // periods.
  expect(await past.sendReminders(clock)).toEqual(['个人日历提醒']);

  await cyclesOf(one).saveReminderSettings({ lead: 1 });
  await sync(one, other);
  await reportedBy(one, other);
  // Only `one` learns that the period has come. `other` is not synced, so its old reminder is
  // still reported, and the service must stay silent when that time arrives.
  await answer(one, 0, true);
  await sync(one);
  await reportedBy(one);
  clock.instant = timeOf(other);
  expect(await past.sendReminders(clock)).toEqual([]);
});

test('what an earlier version had on one device becomes that of the account, but for whoever wanted no sync', async () => {
  // Writes the options straight into the table, past the manager, then kills the device so that
  // the stored row is what counts afterwards.
  const leaveOptions = async (device: CloudDevice, options: string) => {
    const file = await device.device.openFile('cycle.db');
    const sql = 'REPLACE INTO cycle_options (account, payload) VALUES (?, ?)';
    await file.execute(sql, [cyclesOf(device).accountKey, options]);
    await device.kill();
  };
  for (const device of [a, b]) await device.signIn(...anna);
  await sync(a);
  await leaveOptions(a, '{"reminders":true,"lead":3}');
  await sync(a, b);
  expect(cyclesOf(b).reminderSettings).toMatchObject({ reminders: true, lead: 3, reminderMinutes: 540 });
  expect(cyclesOf(b).currentSettings).toEqual(cyclesOf(a).currentSettings);

  // The stored false is copied to the sync settings when a run begins, as long as no choice for
  // periods exists there. That switches the sync off.
  await leaveOptions(b, '{"cloud":false}');
  await sync(b);
  expect(syncOf(b).isCycleCloudSyncAvailable).toBe(false);
});

test('answers, notes and deletions at random end the same on all devices', async () => {
  // `node scripts/run.mjs period_runs` has many more.
  expect(await syncPeriodsAtRandom(3, 25)).toEqual([]);
});

test('what fails is told, keeps nothing else back, and is made good by the next run', async () => {
  await a.signIn(...anna);
  await b.signIn(...anna);
  const rest = '其余周期记录已同步，部分项目暂未处理，下次同步重新检查';
  // Each row gives a fault, its options and the problem expected from a. pull_first shows the
  // limit of three pulls: two interruptions still end well, while an unlimited one stops at the
  // third with a message.
  const table: readonly [FaultName, FaultOptions, string | null][] = [
    ['refused', { path: '/sync/push', errcode: -20, times: 2 }, rest],
    ['refused', { path: '/sync/push', status: 500 }, '云服务暂时不可用，将自动重试'],
    ['pull_first', { times: 2 }, null],
    ['pull_first', {}, '另一台设备有更新，请再次同步'],
    ['cursor_back', { path: '/sync/batch_pull' }, '云端同步游标无效'],
    ['bad_row', { path: '/sync/batch_pull' }, `${rest}：操作未完成，请稍后重试。`],
    ['small_pages', { size: 1 }, null],
  ];
  // Offsets never meet: a notes days 0 to -6 and b days -10 to -16. Seven rows thus leave 14 days,
  // and b syncs before the fault begins so that a has something to take in.
  for (const [day, [name, options, problem]] of table.entries()) {
    await note(b, -day - 10, '早睡');
    await sync(b);
    const end = service.fault(name, options);
    await note(a, -day, '头疼');
    expect(await problemOf(a), name).toBe(problem);
    end();
  }
  // Changes a day that already exists, so the count stays at 14.
  await note(b, -10, '晚睡');
  await sync(b, a, b);
  expect(shown(a).days).toHaveLength(2 * table.length);
  expect(shown(b)).toEqual(shown(a));
});

test('who has no network hears of it only when something is unsent', async () => {
  await a.signIn(...anna);
  await sync(a);
  service.fault('unreachable');
  // The run did fail, but `problem` hides a missing network while no row is unsent.
  expect(await problemOf(a)).toBeNull();
  await note(a, -1, '头疼');
  expect(await problemOf(a)).toBe('网络连接失败，请检查网络后自动重试');
});

test('an account takes its records along, and what was not sent waits for it', async () => {
  await a.signIn(...anna);
  await note(a, -2, '头疼');
  await sync(a);
  const connect = service.fault('unreachable');
  await note(a, -1, '早睡');
  await a.users.signOut();
  connect();
  await cyclesOf(a).whenLoaded();
  // The unsent note of day -1 belongs to the account, so after sign-out it is neither shown nor
  // offered as a guest record.
  expect([shown(a).days, cyclesOf(a).pendingGuestRecords]).toEqual([[], []]);
  await service.signUp('ben@example.com', 'secret');
  const signInAsBen = () => a.signIn('ben@example.com', 'secret');
  expect((await signInAsBen()).ok).toBe(true);
  await sync(a);
  expect(shown(a).days).toEqual([]);
  await a.signIn(...anna);
  await sync(a);
  // Day -1 never reached the service before sign-out; it was kept on the device, out of sight of
  // the other account, until its owner came back.
  expect(shown(a).days).toEqual(['-1 null 早睡', '-2 null 头疼']);
  await a.users.signOut();
  expect((await signInAsBen()).ok).toBe(true);
  await sync(a);
  expect(shown(a).days).toEqual([]);
});
