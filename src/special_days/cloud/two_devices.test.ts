/*
 * Checks that shift plans come out equal on two devices that sync with one test service. The usual
 * path is to change plans on `a` and `b` apart, let `settle` exchange the changes, and then
 * compare both managers. The devices are started once and keep their plans from test to test, so
 * order matters: the second test works on a plan that the first has made.
 */
import { expect, test, vi } from 'vitest';
import type { CloudDevice } from '../../../tests/harness/cloud_device.ts';
import { type PairKind, tryPairs } from '../../../tests/harness/pairs.ts';
import { startTwoDevices } from '../../../tests/harness/two_devices.ts';
import { ClockTime } from '../../base/time/clock_time.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { ShiftKind } from '../shifts/plan/shift_kind.ts';
import { ShiftPlan } from '../shifts/plan/shift_plan.ts';
import { arrangeManagerKey } from '../shifts/store/arrange_manager.ts';

const devices = await startTwoDevices();
const { service, a, b, settle } = devices;

const plansOf = ({ services }: CloudDevice) => services.get(arrangeManagerKey);
const planNamed = (name: string) =>
  new ShiftPlan({ name, start: DateTime.wall(2025, 6, 1), end: DateTime.wall(2025, 6, 30) });

test('each device makes its own plan 1; both have both, and the same one on the calendar', async () => {
  const [early, late] = [
    await plansOf(a).addPlan(planNamed('早班')),
    await plansOf(b).addPlan(planNamed('晚班')),
  ];
  // Before the exchange both plans have the number 1 and both are enabled, so the numbers and the
  // place on the calendar clash.
  expect([early.id, late.id, early.enable, late.enable]).toEqual([1, 1, true, true]);
  await settle();
  const shown = [a, b].map(device =>
    plansOf(device)
      .plans.map(({ name, enable }) => `${name} ${enable}`)
      .sort(),
  );
  // The plans also have equal dates. Two entries show that neither was taken for a copy of the
  // other.
  expect(shown[0]).toHaveLength(2);
  expect(shown[1]).toEqual(shown[0]);
  // The active plans are compared by `syncId`, since the local number of a plan may differ between
  // devices. A set of size 1 means that both agree.
  expect(new Set([a, b].map(device => plansOf(device).activePlan?.syncId)).size).toBe(1);
});

test('of single days that were changed on both, each holds; so do the new dates', async () => {
  const { id, syncId } = plansOf(a).plans[0] as ShiftPlan;
  const onB = plansOf(b).plans.find(plan => plan.syncId === syncId) as ShiftPlan;
  // Here `a` changes the name and 3 June, and below `b` changes the end and 4 June. Nothing is
  // changed twice, so the merged plan must hold all four.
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
    // Sorted, because the order in which the days entered the map is of no concern.
    expect([...(plan?.dateWorkMap ?? [])].sort()).toEqual([
      ['20250603', 1],
      ['20250604', 2],
    ]);
  }
});

test('changes made apart: each kind of shift, and each single day, is as somebody has left it', async () => {
  // A plan is found by the name of its first kind of shift. The plan's own name would not do, as
  // the `name` edit changes it; no edit here touches kind 1.
  const find = (device: CloudDevice, name: string) =>
    plansOf(device).plans.find(({ workList }) => workList[0]?.name === name);
  const change =
    (changes: (plan: ShiftPlan, who: number) => Partial<ShiftPlan>): PairKind['edits'][string] =>
    (device, name, who) =>
      plansOf(device).updatePlan(find(device, name)?.id ?? 0, plan => plan.copyWith(changes(plan, who)));
  const changeKind = (changes: (who: number) => Partial<ShiftKind>) =>
    change(({ workList }, who) => ({
      workList: workList.map(kind => (kind.id === 2 ? kind.copyWith(changes(who)) : kind)),
    }));
  const kind: PairKind = {
    make: (device, name) =>
      plansOf(device).addPlan(
        planNamed('倒班').copyWith({
          workList: [name, '白班', '夜班'].map(
            (text, at) => new ShiftKind({ id: at + 1, index: at + 1, name: text }),
          ),
        }),
      ),
    read(device, name) {
      const plan = find(device, name);
      if (!plan) return null;
      // Added kinds are told apart by name, since `newKind` gives the id 4 on either device: `who`
      // 0 adds 加班0, and `who` 1 adds 加班1.
      const kindNamed = (start: string) => plan.workList.find(one => one.name.startsWith(start));
      // Gives false for a day that nobody has set, so that a shift from the regular order is not
      // mistaken for a choice. Days 10 and 11 belong to `who` 0 and 1.
      const chosenFor = (day: number) => {
        const { adjusted, name: shift } = plan.dayEntry(DateTime.wall(2025, 6, day));
        return adjusted && shift;
      };
      const second = plan.workList.find(({ id }) => id === 2);
      return {
        ...{ name: plan.name, start: plan.start, end: plan.end },
        ...{ kindName: second?.name, kindTime: second?.timeText() },
        ...{ added0: kindNamed('加班0')?.name, added1: kindNamed('加班1')?.name },
        ...{ day10: chosenFor(10), day11: chosenFor(11) },
      };
    },
    edits: {
      name: change((_, who) => ({ name: `倒班${who}` })),
      start: change((_, who) => ({ start: DateTime.wall(2025, 6, 3 + who) })),
      end: change((_, who) => ({ end: DateTime.wall(2025, 7, 3 + who) })),
      kindName: changeKind(who => ({ name: `日班${who}` })),
      kindTime: changeKind(who => ({ start: new ClockTime(7 + who, 0), end: new ClockTime(15, 0) })),
      // A new kind as from versions of the app that count their kinds.
      newKind: change(({ workList, dateWorkMap }, who) => ({
        workList: [...workList, new ShiftKind({ id: 4, name: `加班${who}` })],
        dateWorkMap: new Map([...dateWorkMap, [`2025061${who}`, 4]]),
      })),
      lessKinds: change(({ workList }) => ({ workList: workList.filter(({ id }) => id !== 3) })),
      day: change(({ dateWorkMap }, who) => ({
        dateWorkMap: new Map([...dateWorkMap, [`2025061${who}`, 3]]),
      })),
      deleted: (device, name) => plansOf(device).deletePlan(find(device, name)?.id ?? 0),
    },
    quick: ['kindName', 'newKind', 'lessKinds', 'day'],
  };
  expect(await tryPairs(kind, devices)).toEqual([]);
}, 600_000);

test('a plan that is deleted before the cloud has answered to it is nowhere', async () => {
  const before = plansOf(b).plans.length;
  service.fault('lost', { path: '/sync/push', times: 1 });
  const { id } = await plansOf(a).addPlan(planNamed('写错了'));
  // The push has to meet the fault before the plan is deleted; otherwise this would not be a plan
  // that was sent but not yet answered for.
  await a.queue.persistAndProcess();
  await plansOf(a).deletePlan(id);
  // The device has a clock of its own, so each attempt moves it on by 500 ms, until nothing waits
  // in the queue.
  await vi.waitFor(() => {
    a.device.clock.advance(500);
    expect(a.queue.waiting).toEqual([]);
  });
  await settle();
  expect([a, b].map(device => plansOf(device).plans.length)).toEqual([before, before]);
});

test('plans leave with the account, and are back as they were', async () => {
  await plansOf(a).addPlan(planNamed('本机'));
  const { plans } = plansOf(a);
  const kind = a.queue.kindOf('arrange');
  // The first plan is kept by identity and the others leave. `plans` was read beforehand and
  // serves as the expected result after `takeIn`.
  await kind?.takeOff?.(plan => plan !== plans[0]);
  expect(plansOf(a).plans).toEqual(plans.slice(0, 1));
  await kind?.takeIn?.(plans.slice(1), new Set());
  expect(plansOf(a).plans).toEqual(plans);
});
