/*
 * Runs CycleManager against a test device with a real database file and a clock fixed on one
 * morning, and checks what it shows, what it refuses and what it leaves in storage. The helpers
 * build the calls: they answer or note days of one month and reduce the manager's state to short
 * texts. Tests that must prove something was stored open a second manager on the reopened device,
 * so nothing held in memory by the first can help. Two tests also query the table directly, for
 * rows that the manager does not show.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../host/testing/test_device.ts';
import { noEffects } from '../../app_state/effects.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { recordedAnswerOn } from '../rules/cycle_data.ts';
import { CyclePeriod } from '../rules/cycle_period.ts';
import { formatCyclePeriodDates } from '../rules/cycle_statistics.ts';
import { buildAnswerPlan } from '../rules/day_answer.ts';
import { CycleManager } from './cycle_manager.ts';

let device: TestDevice;

// 30 June is today for all tests, so june(31) lies in the future.
beforeEach(async () => {
  device = await createTestDevice({ now: DateTime.wall(2025, 6, 30, 8) });
});
afterEach(() => device.dispose());

const june = (day: number) => DateTime.wall(2025, 6, day);

async function start(): Promise<CycleManager> {
  const cycles = new CycleManager({ ...device, effects: noEffects });
  await cycles.load();
  return cycles;
}

async function restart(): Promise<CycleManager> {
  // The variable is replaced, so that start, later openFile calls and the final dispose all use
  // the reopened device.
  device = await device.reopen();
  return start();
}

/**
 * The plan is built at the moment of the call, before the queue gets to the change.
 */
const answer = (cycles: CycleManager, day: number, isYes: boolean) =>
  cycles.applyDayAnswer(buildAnswerPlan(june(day), isYes, cycles));

const note = (cycles: CycleManager, day: number, notes: string) =>
  cycles.saveDayRecord(june(day), { flowLevel: 0, painLevel: 0, symptoms: [], notes });

/**
 * A day without an answer of its own shows "?". The sort is by text, so "20 true" comes before "7
 * ?".
 */
const shown = (cycles: CycleManager) => ({
  periods: cycles.periods.map(formatCyclePeriodDates),
  days: cycles.dayRecords
    .map(({ date, menstruating, notes }) => `${date.day} ${menstruating ?? '?'} ${notes}`.trim())
    .sort(),
});

test('an answer is refused when the data have changed since it was planned: two quick taps make one period', async () => {
  const cycles = await start();
  // Both plans carry the fingerprint of the empty data. The first write changes the data, so the
  // second plan no longer matches when its turn in the queue comes.
  const taps = await Promise.allSettled([answer(cycles, 30, true), answer(cycles, 30, true)]);
  expect(taps.map(({ status }) => status)).toEqual(['fulfilled', 'rejected']);
  const [, refused] = taps;
  expect(refused).toMatchObject({ reason: { message: '记录已更新，请重新选择当天状态' } });
  expect(shown(await restart())).toEqual({ periods: ['2025年6月30日 — 进行中'], days: ['30 true'] });
});

test('days that were answered follow the period that changes', async () => {
  const cycles = await start();
  await answer(cycles, 12, false);
  await answer(cycles, 10, true);
  await note(cycles, 11, '早睡');
  // The yes on 13 stretches the period from 10 to 13. The stored no on 12 now lies inside and
  // turns to yes, while 11, which only has a note, gets no answer.
  await answer(cycles, 13, true);
  expect(shown(cycles)).toEqual({
    periods: ['2025年6月10日 — 6月13日'],
    days: ['10 true', '11 ? 早睡', '12 true', '13 true'],
  });
  // A no inside the period ends it on 11, so 13 loses its yes as well.
  await answer(cycles, 12, false);
  expect([10, 11, 12, 13].map(day => recordedAnswerOn(june(day), cycles))).toEqual([
    true,
    true,
    false,
    false,
  ]);
});

test('a deleted period takes along the notes of its days, and those of no other', async () => {
  const cycles = await start();
  await answer(cycles, 2, true);
  await answer(cycles, 20, true);
  await answer(cycles, 7, false);
  for (const day of [4, 7, 9]) await note(cycles, day, '早睡');
  // Periods come newest first, so the one from 20 June is the first.
  const [later, earlier] = cycles.periods;
  await cycles.deletePeriod(earlier?.uuid ?? '');
  expect(shown(cycles)).toEqual({
    periods: ['2025年6月20日 — 6月24日'],
    days: ['20 true', '7 ? 早睡', '9 ? 早睡'],
  });
  // With the last period go all answers.
  await answer(cycles, 9, false);
  await cycles.deletePeriod(later?.uuid ?? '');
  expect(shown(await restart())).toEqual({ periods: [], days: ['7 ? 早睡', '9 ? 早睡'] });
});

test('a day that is cleared keeps its answer, and nothing is kept of an empty one', async () => {
  const cycles = await start();
  await answer(cycles, 9, false);
  for (const day of [8, 9]) {
    await note(cycles, day, '早睡');
    await cycles.clearDayRecord(june(day));
  }
  expect(shown(await restart()).days).toEqual(['9 false']);
  // A deleted day is out of sight in dayRecords, but its row stays, marked unsent and stripped to
  // the fields that identify it, so the note is gone from storage too.
  const rows = await (await device.openFile('cycle.db')).query(
    'SELECT entity_key, payload, dirty, deleted FROM cycle_entities',
  );
  expect(rows).toContainEqual({
    ...{ entity_key: 'day:2025-06-08', dirty: 1, deleted: 1 },
    payload: '{"schema_version":1,"entity_type":"day","uuid":"2025-06-08"}',
  });
});

test.each([
  ['请记录已经发生的日期，结束日期不能早于开始日期', { start: june(31) }],
  ['请记录已经发生的日期，结束日期不能早于开始日期', { start: june(20), end: june(19) }],
  ['这段日期与已有经期重叠，请修改已有记录', { start: june(8) }],
  ['备注最多 2000 字', { start: june(20), notes: '睡'.repeat(2001) }],
])('%s', async (message, values) => {
  const cycles = await start();
  await cycles.savePeriod(new CyclePeriod({ start: june(10), end: june(14) }));
  await expect(cycles.savePeriod(new CyclePeriod(values))).rejects.toThrow(message);
  // Dates and rows are checked before the database is written, so a refusal leaves just the period
  // from 10 to 14.
  expect(cycles.periods).toHaveLength(1);
});

test('the reminder is stored with what it depends on, and a change of it becomes a rule', async () => {
  const cycles = await start();
  await cycles.saveReminderSettings({ show: true });
  expect(cycles.currentSettings.reminderRuleId).toBe('');
  // Unlike `show`, these two are among the rule fields, so this call also saves settings with a
  // rule id. 1290 minutes are 21:30.
  await cycles.saveReminderSettings({ reminders: true, reminderMinutes: 1290 });
  const { reminderRuleId } = cycles.currentSettings;
  await cycles.saveSettings({ cycleLength: 30 });
  await answer(cycles, 20, true);

  const again = await restart();
  expect(again.currentSettings).toMatchObject({ reminderRuleId, cycleLength: 30, remindersEnabled: true });
  expect(again.reminderSettings).toMatchObject({
    show: true,
    reminders: true,
    reminderMinutes: 1290,
    lead: 2,
  });
  // The last period starts on 20 June, and 30 days later is 20 July, the day in the id.
  const time = DateTime.wall(2025, 7, 15, 21, 30).instant;
  expect(again.privateReminder).toEqual({ id: `cycle_private_reminder__2025-07-20:${time}`, time });
  await again.scheduleReminderRebuild();
  // Loading counted once. The rebuild finds the same plan and has no rows, so it returns without
  // writing or counting.
  expect(again.revision.value).toBe(1);
  await again.saveSettings({ predictionPaused: true });
  expect(again.privateReminder).toBeNull();
});

test('a row that cannot be read costs only itself, stays, and no log says which day it is', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  const cycles = await start();
  for (const day of [8, 9]) await note(cycles, day, '早睡');
  const damage = "UPDATE cycle_entities SET payload = '{' WHERE entity_key = 'day:2025-06-08'";
  await (await device.openFile('cycle.db')).execute(damage);
  const again = await restart();
  expect(shown(again).days).toEqual(['9 ? 早睡']);
  // This note has the same entity key as the damaged row, so saving it could overwrite that row;
  // the query by payload below shows that it does not.
  await note(again, 8, '晚睡');
  expect(shown(await restart()).days).toEqual(['8 ? 晚睡', '9 ? 早睡']);
  const kept = await (await device.openFile('cycle.db')).query(
    "SELECT * FROM cycle_entities WHERE payload = '{'",
  );
  expect(kept).toHaveLength(1);
  expect(JSON.stringify(log.mock.calls)).not.toContain('06-08');
});
