/*
 * Runs the plan store on the databases of a test device and checks what is kept across a restart.
 * Before each test there is a new device and an empty `queued`, to which the effects add the
 * operation and name of each plan that is told to the queue. `start` loads a new manager from the
 * present files; `restart` reopens the device first, so its plans come from disk and not from an
 * earlier manager's memory.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../../../host/testing/test_device.ts';
import { type ChangeEffects, noEffects } from '../../../app_state/effects.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import { ShiftPlan } from '../plan/shift_plan.ts';
import { ArrangeManager } from './arrange_manager.ts';

let device: TestDevice;
let queued: string[];

beforeEach(async () => {
  queued = [];
  device = await createTestDevice();
});
afterEach(() => device.dispose());

const effects: ChangeEffects = {
  ...noEffects,
  async queue(changes) {
    for (const { operation, record } of changes) {
      if (record instanceof ShiftPlan) queued.push(`${operation} ${record.name}`);
    }
  },
};

async function start(): Promise<ArrangeManager> {
  const plans = new ArrangeManager(device.databases, effects);
  await plans.load();
  return plans;
}

async function restart(): Promise<ArrangeManager> {
  // The reopened device replaces the shared one, so that `afterEach` disposes of the one in use.
  device = await device.reopen();
  return start();
}

const planNamed = (name: string, syncId = 0) =>
  new ShiftPlan({ name, syncId, start: DateTime.wall(2025, 6, 1), end: DateTime.wall(2025, 6, 30) });

test('the first plan is on the calendar at once, later ones when they are switched on', async () => {
  const plans = await start();
  const a = await plans.addPlan(planNamed('甲'));
  const b = await plans.addPlan(planNamed('乙', 12));
  await plans.addPlan(planNamed('丙'));
  expect(plans.activePlan?.name).toBe('甲');

  expect(queued.splice(0)).toEqual(['create 甲', 'create 乙', 'create 丙']);
  await plans.enableOnly(b.id);
  // The loop goes from the newest plan to the oldest. Only 乙 has a cloud id, 12, so it is told as
  // an update; the others are still unknown there and are told as created again.
  expect(queued.splice(0)).toEqual(['create 丙', 'update 乙', 'create 甲']);
  const again = await restart();
  expect(again.plans.map(({ name, enable }) => [name, enable])).toEqual([
    ['丙', false],
    ['乙', true],
    ['甲', false],
  ]);

  await again.deletePlan(b.id);
  // The second deletion finds no plan, so it must queue nothing.
  await again.deletePlan(b.id);
  expect(queued).toEqual(['delete 乙']);
  expect([again.activePlan, again.findPlan(b.id)]).toEqual([null, null]);
  expect((await restart()).plans.map(({ id }) => id)).toEqual([3, a.id]);
});

test('a change is made on what is stored now, and never loses the id of the cloud', async () => {
  const plans = await start();
  const { id } = await plans.addPlan(planNamed('甲', 12));
  // Both changes begin before either is awaited. The second gets the plan with the first one's
  // work map, and the zeros it sets for `id` and `syncId` are replaced by the stored values.
  await Promise.all([
    plans.updatePlan(id, plan => plan.copyWith({ dateWorkMap: new Map([['20250611', 1]]) })),
    plans.updatePlan(id, plan => plan.copyWith({ name: '乙', id: 0, syncId: 0 })),
  ]);
  expect((await restart()).findPlan(id)).toMatchObject({
    ...{ name: '乙', syncId: 12, isSync: false },
    dateWorkMap: new Map([['20250611', 1]]),
  });
  expect(await plans.updatePlan(99, plan => plan.copyWith({ name: '丙' }))).toBeNull();
});

test('a row that cannot be read costs only itself, and stays', async () => {
  vi.spyOn(console, 'error').mockReturnValue();
  const plans = await start();
  const { id } = await plans.addPlan(planNamed('甲'));
  await plans.addPlan(planNamed('乙'));
  const database = await device.openFile('arranges.db');
  await database.execute("UPDATE arrange SET work_list = '[{' WHERE id = ?", [id]);
  expect((await restart()).plans.map(({ name }) => name)).toEqual(['乙']);
  // The manager leaves the broken row out, so only a direct query can show that it is still on
  // disk.
  const again = await device.openFile('arranges.db');
  expect(await again.query('SELECT work_list FROM arrange WHERE id = ?', [id])).toEqual([
    { work_list: '[{' },
  ]);
});

test('takes over the plans of the file that earlier versions had', async () => {
  const earlier = await device.databases.open('cvcal_arrange.db', {
    version: 1,
    async upgrade(runner) {
      await runner.execute(`CREATE TABLE arrange (id integer PRIMARY KEY autoincrement, sync_id, name, work_list,
        date_work_map, start_year, start_month, start_day, end_year, end_month, end_day, enable, is_sync, is_delete)`);
      await runner.execute(`INSERT INTO arrange VALUES
        (5, 12, '甲', '[]', '[]', 2025, 6, 1, 2025, 6, 30, 1, 1, 0)`);
    },
  });
  await earlier.close();
  // This upgrade fails before anything is copied, so the next start has to run the takeover
  // itself.
  const brokenOff = device.databases.open('arranges.db', {
    version: 1,
    upgrade: () => Promise.reject(new Error('The app has ended')),
  });
  await expect(brokenOff).rejects.toThrow();
  const plans = await start();
  expect(plans.activePlan).toEqual(planNamed('甲', 12).copyWith({ id: 5, enable: true, isSync: true }));
  await plans.deletePlan(5);
  // The earlier file still holds the row, but the takeover belongs to the upgrade, so a second
  // start does not bring the deleted plan back.
  expect((await restart()).plans).toEqual([]);
});
