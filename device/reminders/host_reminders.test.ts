import { mkdtemp, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ReminderFile } from '../../host/reminders/reminder_file.ts';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import type { PlannedReminder, ReminderPlan } from '../../src/platform/reminders.ts';
import { HostReminders, type HostRemindersNeeds, type RingAnswers } from './host_reminders.ts';

const minute = 60_000;

async function startDevice() {
  const folder = await mkdtemp(join(tmpdir(), 'corvel-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const path = join(folder, 'reminders.json');
  const rung: string[] = [];
  const answers = new Map<string, RingAnswers>();
  const clock = new ManualClock(0);
  const ringer = {
    ring(reminder: PlannedReminder, { sound }: ReminderPlan, given: RingAnswers) {
      rung.push(`${reminder.id} ${sound}`);
      answers.set(reminder.id, given);
    },
    silence() {},
    leaveToWindow() {},
    abilities: async () => ({ notices: true, alarms: true }),
  };
  const repaired = vi.fn();
  const storage = new ReminderFile(path, { repaired });
  const needs = { clock, storage, ringer, instantOf: (reading: number) => reading };
  const start = (more: Partial<HostRemindersNeeds> = {}) => HostReminders.start({ ...needs, ...more });
  return { path, rung, answers, clock, storage, repaired, start };
}

const reminderAt = (id: string, minutes: number): PlannedReminder => ({
  id,
  time: minutes * minute,
  reading: null,
  title: id,
  body: '',
  payload: id,
  isContinuous: true,
});

const planOf = (revision: number, ...reminders: PlannedReminder[]): ReminderPlan => ({
  revision,
  reminders,
  sound: 'gentle',
  isAlarm: false,
});

const statesOf = (device: HostReminders) => device.told.value.map(one => `${one.reminder.id} ${one.state}`);

test('rings once, in every plan and after a restart, and says what was missed', async () => {
  const { rung, clock, start } = await startDevice();
  const device = await start();
  const [walk, call, lunch] = [reminderAt('walk', 10), reminderAt('call', 20), reminderAt('lunch', 30)];
  await device.replacePlan(planOf(1, walk, call, lunch));
  clock.advance(10 * minute);
  await device.replacePlan(planOf(2, walk, call, lunch));
  // One that comes late from a window that has handed over.
  await device.replacePlan(planOf(1));
  expect(rung).toEqual(['walk gentle']);
  await device.stop();

  clock.instant = 25 * minute;
  const again = await start();
  expect([rung.length, statesOf(again)]).toEqual([1, ['walk missed', 'call missed']]);
  clock.advance(5 * minute);
  expect(rung).toEqual(['walk gentle', 'lunch gentle']);
  await again.stop();
});

test('what something else has told neither rings nor counts as missed', async () => {
  const { rung, clock, start } = await startDevice();
  const pushed = ['walk', 'call'];
  const findToldElsewhere = async (due: readonly PlannedReminder[]) =>
    due.filter(({ id }) => pushed.includes(id));
  const device = await start({ findToldElsewhere });
  await device.replacePlan(planOf(1, reminderAt('walk', 1), reminderAt('lunch', 2), reminderAt('call', 10)));
  for (let quarter = 0; quarter < 8; quarter++) {
    clock.advance(minute / 4);
    await nextTurn();
  }
  expect(rung).toEqual(['lunch gentle']);
  await device.stop();

  clock.instant = 20 * minute;
  const again = await start({ findToldElsewhere });
  expect(statesOf(again)).toEqual(['lunch missed']);
  await again.stop();
});

test('as many reminders as a plan may have are all there after a restart', async () => {
  const { clock, start } = await startDevice();
  const device = await start();
  const lessons = Array.from({ length: device.capacity }, (_, index) => ({
    ...reminderAt(`lesson ${index}`, index + 1),
    body: '数学、语文、英语、体育、音乐、美术、历史、地理、生物、物理',
  }));
  await device.replacePlan(planOf(1, ...lessons));
  await device.stop();
  clock.instant = 1_000 * minute;
  const again = await start();
  expect(again.told.value).toHaveLength(device.capacity);
  await again.stop();
});

test('what is put off rings again, also after a restart and with another plan', async () => {
  const { rung, answers, clock, start } = await startDevice();
  const device = await start();
  await device.replacePlan(planOf(1, reminderAt('walk', 1)));
  clock.advance(minute);
  answers.get('walk')?.snooze();
  await device.replacePlan({ ...planOf(2), sound: 'clear' });
  await device.stop();

  const again = await start();
  clock.advance(4 * minute);
  expect([rung.length, statesOf(again)]).toEqual([1, ['walk snoozed']]);
  clock.advance(minute);
  expect([rung, statesOf(again)]).toEqual([['walk gentle', 'walk clear'], ['walk ringing']]);
  await again.settle(['walk']);
  expect(statesOf(again)).toEqual([]);
  await again.stop();
});

test('what was told stays so for as long as the plan names it, however long nobody opens a window', async () => {
  const { rung, clock, start } = await startDevice();
  const device = await start();
  const day = 24 * 60;
  await device.replacePlan(planOf(1, reminderAt('walk', 1), reminderAt('call', 200 * day)));
  clock.advance(minute);
  await device.settle(['walk']);
  clock.instant = 200 * day * minute;
  clock.advance(15_000);
  expect([rung, statesOf(device)]).toEqual([['walk gentle', 'call gentle'], ['call ringing']]);
  await device.stop();
});

test('an alarm rings on when the window is closed and the app goes to the background', async () => {
  const { rung, clock, start } = await startDevice();
  const device = await start();
  const bell = { ...reminderAt('bell', 1), isContinuous: false };
  await device.replacePlan(planOf(1, reminderAt('walk', 1), bell));
  clock.advance(minute);
  expect(device.hasPlan).toBe(true);
  await device.stop();

  clock.instant += 5_000;
  const again = await start();
  expect(rung).toEqual(['walk gentle', 'bell gentle', 'walk gentle']);
  expect(statesOf(again)).toEqual(['walk ringing', 'bell ringing']);
  await again.stop();
});

test('what has been settled cannot be put off any more', async () => {
  const { answers, clock, start } = await startDevice();
  const device = await start();
  await device.replacePlan(planOf(1, reminderAt('walk', 1)));
  clock.advance(minute);
  await device.settle(['walk']);
  answers.get('walk')?.snooze();
  expect(device.hasPlan).toBe(false);
  await device.stop();
});

test('a plan that cannot be stored leaves the old one ringing', async () => {
  const { rung, clock, storage, start } = await startDevice();
  const device = await start();
  await device.replacePlan(planOf(1, reminderAt('walk', 10)));
  vi.spyOn(storage, 'write').mockRejectedValueOnce(new Error('disk full'));
  await expect(device.replacePlan(planOf(2))).rejects.toThrow('disk full');
  clock.advance(10 * minute);
  expect(rung).toEqual(['walk gentle']);
  await device.stop();
});

test('a clock that is set, or a machine that slept, is noticed soon', async () => {
  const { rung, clock, start } = await startDevice();
  const device = await start();
  await device.replacePlan(planOf(1, reminderAt('walk', 600)));
  clock.instant = 600 * minute;
  clock.advance(15_000);
  expect(rung).toEqual(['walk gentle']);

  await device.snooze('walk');
  clock.instant = 60 * minute;
  clock.advance(15_000);
  expect(rung).toEqual(['walk gentle', 'walk gentle']);
  await device.stop();
});

test('a damaged file costs the plan alone, and is kept', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { path, repaired, start } = await startDevice();
  await writeFile(path, '{"plan":{"revision":1,');
  for (let time = 1; time <= 2; time++) {
    const device = await start();
    expect([await device.readPlan(), device.told.value]).toEqual([null, []]);
    await device.stop();
  }
  const keptAs = 'reminders.json.damaged-1';
  expect(repaired.mock.calls).toEqual([[{ name: 'reminders.json', savedRows: 0, keptAs }]]);
  vi.restoreAllMocks();
});
