/*
 * Runs a whole `HostReminders` against a real file in a temporary folder, with a clock moved by
 * hand and a ringer that only takes notes. `startDevice` builds these parts once for a test, so
 * stopping a device and calling `start` again plays a restart with the same file, clock and notes.
 * Tests hand in a plan, move the clock, and compare what was rung with the states in `told`.
 * Assigning `clock.instant` is a jump, as after a sleep, while `clock.advance` lets time pass and
 * due work run.
 */
import { mkdtemp, readFile, rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { setImmediate as nextTurn } from 'node:timers/promises';
import { expect, onTestFinished, test, vi } from 'vitest';
import { ReminderFile } from '../../host/reminders/reminder_file.ts';
import { ManualClock } from '../../host/testing/manual_clock.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { utcRules } from '../../src/base/time/zone_rules.ts';
import { findZone } from '../../src/calendar_core/time/zone_database.ts';
import { PlannedDays } from '../../src/platform/planned_days.ts';
import type { PlannedReminder, ReminderPlan } from '../../src/platform/reminders.ts';
import {
  HostReminders,
  type HostRemindersNeeds,
  type NoticeText,
  type RingAnswers,
} from './host_reminders.ts';

const minute = 60_000;

async function startDevice() {
  const folder = await mkdtemp(join(tmpdir(), 'corvel-'));
  onTestFinished(() => rm(folder, { recursive: true }));
  const path = join(folder, 'reminders.json');
  const rung: string[] = [];
  /** What the notices of missed reminders say. */
  const missed: string[] = [];
  const answers = new Map<string, RingAnswers>();
  // Zero is 1 January 1970, 00:00 UTC, a Thursday. The dates expected in the notices further down
  // count from it.
  const clock = new ManualClock(0);
  const ringer = {
    ring(reminder: PlannedReminder, { sound }: ReminderPlan, given: RingAnswers) {
      rung.push(`${reminder.id} ${sound}`);
      answers.set(reminder.id, given);
    },
    tellMissed: (_: readonly string[], { body }: NoticeText) => void missed.push(body),
    silence() {},
    leaveToWindow() {},
    abilities: async () => ({ notices: true, alarms: true }),
  };
  const repaired = vi.fn();
  const storage = new ReminderFile(path, { repaired });
  const needs = { clock, storage, ringer, zone: () => utcRules };
  const start = (more: Partial<HostRemindersNeeds> = {}) => HostReminders.start({ ...needs, ...more });
  return { path, rung, missed, answers, clock, storage, repaired, start };
}

/**
 * Continuous unless a test says otherwise: such a reminder turns missed when it has gone
 * unanswered for long, while one that is not stays `ringing`.
 */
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
  // A plan that comes late, from a window that has handed over.
  await device.replacePlan(planOf(1));
  expect(rung).toEqual(['walk gentle']);
  await device.stop();

  clock.instant = 25 * minute;
  const again = await start();
  // At minute 25 `walk` has gone unanswered for 15 minutes, and `call` came due at 20 while
  // nothing ran. Had the late, empty plan 1 replaced plan 2, `call` would be absent here and
  // `lunch` would not ring at 30.
  expect([rung.length, statesOf(again)]).toEqual([1, ['walk missed', 'call missed']]);
  clock.advance(5 * minute);
  expect(rung).toEqual(['walk gentle', 'lunch gentle']);
  await again.stop();
});

test('a notice that nobody has pressed is not missed after a night', async () => {
  const { clock, start } = await startDevice();
  const device = await start();
  await device.replacePlan(
    planOf(1, { ...reminderAt('exam', 10), isContinuous: false }, reminderAt('walk', 10)),
  );
  clock.advance(10 * minute);
  await device.stop();
  clock.instant = 600 * minute;
  const again = await start();
  expect(statesOf(again)).toEqual(['exam ringing', 'walk missed']);
  await again.stop();
});

test('what something else has told neither rings nor counts as missed', async () => {
  const { rung, clock, start } = await startDevice();
  const pushed = ['walk', 'call'];
  const findToldElsewhere = async (due: readonly PlannedReminder[]) =>
    due.filter(({ id }) => pushed.includes(id));
  const device = await start({ findToldElsewhere });
  await device.replacePlan(planOf(1, reminderAt('walk', 1), reminderAt('lunch', 2), reminderAt('call', 10)));
  // What was told elsewhere is answered by a promise, so the device needs a turn of the event loop
  // after each step before it can ring. Eight quarters make two minutes: `walk` is held back at 1,
  // `lunch` rings at 2.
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
  // One a minute, the last at minute `capacity`, so the jump to 1,000 below passes them all only
  // while the capacity is no higher. The 29 characters of the body take 87 bytes in UTF-8, which
  // makes for a large file.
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
  // Plan 2 is empty, so `walk` lives on by its snooze alone, yet takes the sound of the newer
  // plan. Put off at minute 1, it is still silent at 5 and rings at 6.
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
  // The jump itself wakes nothing. The device looks at the clock again within 15 seconds, so this
  // step lets it notice.
  clock.advance(15_000);
  expect([rung, statesOf(device)]).toEqual([['walk gentle', 'call gentle'], ['call ringing']]);
  await device.stop();
});

test('of an account that has left nothing is noted, and what stays does not ring again', async () => {
  const { path, rung, clock, start } = await startDevice();
  const device = await start();
  const [period, call, lunch] = [reminderAt('period 7', 1), reminderAt('call', 2), reminderAt('lunch', 9)];
  await device.replacePlan(planOf(1, period, call, lunch));
  clock.advance(3 * minute);
  // `lunch` is settled at minute 3, six before it is due, and has to stay silent when the clock
  // reaches 12. `call` rang at 2, and plan 2 must not start it anew.
  await device.settle(['period 7', 'lunch']);
  await device.replacePlan({ ...planOf(2, call, lunch), forgetsOthers: true });
  expect(await readFile(path, 'utf8')).not.toContain('period 7');
  clock.advance(9 * minute);
  expect(rung).toEqual(['period 7 gentle', 'call gentle']);
  await device.stop();
});

test('an alarm rings on when the window is closed and the app goes to the background', async () => {
  const { rung, clock, start } = await startDevice();
  const device = await start();
  const bell = { ...reminderAt('bell', 1), isContinuous: false };
  await device.replacePlan(planOf(1, reminderAt('walk', 1), bell));
  clock.advance(minute);
  // Both have rung and nothing lies ahead, yet unsettled reminders still count as a plan. Once
  // settled they do not, as the next test shows.
  expect(device.hasPlan).toBe(true);
  await device.stop();

  clock.instant += 5_000;
  const again = await start();
  // After only five seconds `walk` sounds again, where the 15 minutes of the first test made it
  // missed. `bell` is not continuous and keeps its state without a second ring.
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
  // Plan 2 is empty, so a device that took it over before the write succeeded would ring nothing
  // at minute 10.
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
  // Put off just after 600, `walk` is due just after 605. By the clock set back to 60 that is some
  // nine hours away, far longer than a snooze lasts, so it has to ring at the next look instead.
  clock.instant = 60 * minute;
  clock.advance(15_000);
  expect(rung).toEqual(['walk gentle', 'walk gentle']);
  await device.stop();
});

test('a damaged file costs the plan alone, and is kept', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const { path, repaired, start } = await startDevice();
  await writeFile(path, '{"plan":{"revision":1,');
  // The first start sets the broken file aside under the name in `keptAs` and reports it. The
  // second has nothing left to report, hence one call after two rounds.
  for (let time = 1; time <= 2; time++) {
    const device = await start();
    expect([await device.readPlan(), device.told.value]).toEqual([null, []]);
    await device.stop();
  }
  const keptAs = 'reminders.json.damaged-1';
  expect(repaired.mock.calls).toEqual([[{ name: 'reminders.json', savedRows: 0, keptAs }]]);
  vi.restoreAllMocks();
});

/**
 * `begin` is when the event itself starts, while `time` is when its reminder is due. It decides
 * whether a late reminder still rings.
 */
const beginning = (minutes: number, length = 60) => ({
  begin: { time: minutes * minute, reading: null, isAllDay: false, length: length * minute },
});

test('after a sleep, what has not begun rings, and what has is told as missed', async () => {
  const { rung, missed, clock, start } = await startDevice();
  const device = await start();
  const day = 24 * 60;
  await device.replacePlan(
    planOf(
      1,
      { ...reminderAt('old', 10), ...beginning(20) },
      { ...reminderAt('over', 8 * day), ...beginning(8 * day) },
      { ...reminderAt('yesterday', 6 * day), ...beginning(6 * day) },
      { ...reminderAt('ahead', 8 * day), ...beginning(8 * day + 40), body: 'Room 3' },
    ),
  );
  // Half past midnight on 9 January. `ahead` begins at 00:40 and rings, though 30 minutes late.
  // `over` began at 00:00 and is missed, even if it lasts until 01:00. `yesterday`, two days back,
  // is still told, while `old`, eight days back, is dropped without a word.
  clock.instant = (8 * day + 30) * minute;
  clock.advance(15_000);
  expect([rung, statesOf(device)]).toEqual([
    ['ahead gentle'],
    ['yesterday missed', 'over missed', 'ahead ringing'],
  ]);
  // The notice has the newest first, the states have the oldest first. 7 January is not today, so
  // it gets its date and weekday.
  expect(missed).toEqual(['over · 今天 00:00\nyesterday · 1月7日 周三 00:00']);
  await device.stop();
});

test('of what was missed, the notice names first what comes once, and of a series the newest day', async () => {
  const { missed, clock, start } = await startDevice();
  const device = await start();
  const day = 24 * 60;
  const days = [0, 1, 2].map(number => ({
    ...reminderAt(`todo|pill|1970-01-0${number + 1}T08:00|beforeStart:0`, number * day + 10),
    ...{ title: '吃药', ...beginning(number * day + 10) },
  }));
  const planned = new PlannedDays();
  for (const one of days) planned.add(one);
  planned.add({ ...reminderAt('call', 20), title: '回电话' });
  await device.replacePlan({ ...planOf(1), reminders: planned.join() });
  clock.instant = (2 * day + 200) * minute;
  clock.advance(15_000);
  // It is 03:20 on 3 January. `call` came due two days before the newest pill and still leads;
  // without a `begin`, no time follows its title. Of the three pill days only the last is named.
  expect(missed).toEqual(['回电话\n吃药 · 今天 00:10']);
  await device.stop();
});

test('a clock that ran ahead at the start costs nothing that was still to come', async () => {
  const { rung, clock, start } = await startDevice();
  const first = await start();
  const plan = [reminderAt('walk', 60), reminderAt('call', 120)];
  await first.replacePlan(planOf(1, ...plan));
  await first.stop();

  clock.instant = 480 * minute;
  const device = await start();
  expect(statesOf(device)).toEqual(['walk missed', 'call missed']);
  // The window has shown them.
  await device.settle(['walk', 'call']);
  // At minute 1 both reminders lie ahead again, so having been settled under the wrong time must
  // not silence them. The clock ends just past minute 121, when both have come due.
  clock.instant = minute;
  clock.advance(15_000);
  await device.replacePlan(planOf(2, ...plan));
  clock.advance(120 * minute);
  expect(rung).toEqual(['walk gentle', 'call gentle']);
  await device.stop();
});

test('a daily series rings for a year without a window, each day at the time that clocks show', async () => {
  const newYork = findZone('America/New_York') ?? expect.fail();
  const { rung, clock, start } = await startDevice();
  const days = new PlannedDays();
  // A quarter past one is shown twice on 1 November 2026.
  const first = DateTime.inZone(Date.UTC(2026, 9, 20, 5, 15), newYork);
  // `addDays` keeps the reading of 01:15 and not a distance of 24 hours: day 0 is at 05:15 UTC,
  // day 100, in winter, at 06:15 UTC.
  for (let day = 0; day < 365; day++) {
    const { instant: time, reading } = first.addDays(day);
    const id = `pill|${DateTime.ofReading(reading).formatDateKey()}`;
    days.add({ ...reminderAt(id, 0), title: '吃药', time, reading });
  }
  expect(days.join().length).toBeLessThan(4);
  clock.instant = first.instant - minute;
  const device = await start({ zone: () => newYork });
  await device.replacePlan({ ...planOf(1), reminders: days.join() });
  const heard: string[] = [];
  // Day 12 is 1 November, 100 lies in winter time, and 364 is the last of the series. `splice`
  // empties the record each round, so a stray ring would show up in `heard`.
  for (const day of [0, 12, 100, 364]) {
    const due = first.addDays(day).instant;
    clock.instant = due - 15_000;
    clock.advance(15_000);
    heard.push(...rung.splice(0));
    await device.settle(device.told.value.map(({ reminder }) => reminder.id));
  }
  expect(heard).toEqual(
    ['2026-10-20', '2026-11-01', '2027-01-28', '2027-10-19'].map(day => `pill|${day} gentle`),
  );
  await device.stop();
});

test('the second of two hours that clocks show is not the first', async () => {
  const newYork = findZone('America/New_York') ?? expect.fail();
  const { rung, clock, start } = await startDevice();
  // Five minutes before two, when it has been one o'clock twice.
  const time = Date.UTC(2026, 10, 1, 6, 55);
  // This is 05:50 UTC, which clocks show as 01:50. Five minutes later they show 01:55 for the
  // first time, and a device that went by the reading alone would ring then, an hour before the
  // bell is due at 06:55 UTC.
  clock.instant = time - 65 * minute;
  const device = await start({ zone: () => newYork });
  const { reading } = DateTime.inZone(time, newYork);
  await device.replacePlan(planOf(1, { ...reminderAt('bell', 0), time, reading }));
  clock.advance(64 * minute);
  expect(rung).toEqual([]);
  clock.advance(minute);
  expect(rung).toEqual(['bell gentle']);
  await device.stop();
});
