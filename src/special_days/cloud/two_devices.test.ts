import { expect, test, vi } from 'vitest';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { startTwoDevices } from '../../../tests/harness/two_devices.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { ShiftPlan } from '../shifts/plan/shift_plan.ts';
import { arrangeManagerKey } from '../shifts/store/arrange_manager.ts';

const { service, a, b, settle } = await startTwoDevices();

const plansOf = ({ services }: CloudDevice) => services.get(arrangeManagerKey);
const planNamed = (name: string) =>
  new ShiftPlan({ name, start: DateTime.wall(2025, 6, 1), end: DateTime.wall(2025, 6, 30) });

test('each device makes its own plan 1; both have both, and the same one on the calendar', async () => {
  const [early, late] = [
    await plansOf(a).addPlan(planNamed('早班')),
    await plansOf(b).addPlan(planNamed('晚班')),
  ];
  expect([early.id, late.id, early.enable, late.enable]).toEqual([1, 1, true, true]);
  await settle();
  const shown = [a, b].map(device =>
    plansOf(device)
      .plans.map(({ name, enable }) => `${name} ${enable}`)
      .sort(),
  );
  expect(shown[0]).toHaveLength(2);
  expect(shown[1]).toEqual(shown[0]);
  expect(new Set([a, b].map(device => plansOf(device).activePlan?.syncId)).size).toBe(1);
});

test('of single days that were changed on both, each holds; so do the new dates', async () => {
  const { id, syncId } = plansOf(a).plans[0] as ShiftPlan;
  const onB = plansOf(b).plans.find(plan => plan.syncId === syncId) as ShiftPlan;
  await plansOf(a).updatePlan(id, plan =>
    plan.copyWith({ name: '新班', dateWorkMap: new Map([['20250603', 1]]) }),
  );
  await plansOf(b).updatePlan(onB.id, plan =>
    plan.copyWith({ end: DateTime.wall(2025, 7, 31), dateWorkMap: new Map([['20250604', 2]]) }),
  );
  await settle();
  for (const device of [a, b]) {
    const plan = plansOf(device).plans.find(one => one.syncId === syncId);
    expect(plan).toMatchObject({ name: '新班', end: DateTime.wall(2025, 7, 31), isSync: true });
    expect([...(plan?.dateWorkMap ?? [])].sort()).toEqual([
      ['20250603', 1],
      ['20250604', 2],
    ]);
  }
});

test('a plan that is deleted before the cloud has answered to it is nowhere', async () => {
  const before = plansOf(b).plans.length;
  service.fault('lost', { path: '/sync/push', times: 1 });
  const { id } = await plansOf(a).addPlan(planNamed('写错了'));
  await a.queue.persistAndProcess();
  await plansOf(a).deletePlan(id);
  await vi.waitFor(() => {
    a.device.clock.advance(500);
    expect(a.queue.waiting).toEqual([]);
  });
  await settle();
  expect([a, b].map(device => plansOf(device).plans.length)).toEqual([before, before]);
});

test('what the cloud has leaves with the account', async () => {
  const own = await plansOf(a).addPlan(planNamed('本机'));
  const [kept] = plansOf(a).plans.filter(({ syncId }) => syncId > 0);
  await a.queue.kindOf('arrange')?.removeSent?.({ has: id => id === `${kept?.id}`, forSameAccount: true });
  expect(plansOf(a).plans.map(({ id }) => id)).toEqual([own.id, kept?.id]);
});
