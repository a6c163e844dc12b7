/*
 * Offers random changes to the shift plans of a device and prints the plans for comparison. A plan
 * is recognised by the name of its first shift, which is the value it was created with: `shiftOf`
 * reads it, the deletion reports it and `plansOn` prints it where a trial looks for it. Renaming a
 * plan therefore does not make it look lost.
 */
import { DateTime } from '../../src/base/time/date_time.ts';
import { ShiftKind } from '../../src/special_days/shifts/plan/shift_kind.ts';
import { ShiftPlan } from '../../src/special_days/shifts/plan/shift_plan.ts';
import { arrangeManagerKey } from '../../src/special_days/shifts/store/arrange_manager.ts';
import type { CloudDevice } from './cloud_device.ts';
import type { RandomChange, RandomWork } from './random_work.ts';

/** Works on shift plans, of which one is on the calendar. */
export const randomShifts: RandomWork = { changes: changesOfPlans, shownOn: plansOn, files: ['arranges.db'] };

const start = DateTime.wall(2025, 6, 1);

/** What a user may do with plans now. `value` is the name of the only shift of a new one. */
function changesOfPlans(
  { services }: CloudDevice,
  value: string,
  pick: <T>(choices: readonly T[]) => T | undefined,
): readonly RandomChange[] {
  const plans = services.get(arrangeManagerKey);
  const plan = pick(plans.plans);
  const workList = [new ShiftKind({ id: 1, index: 1, name: value })];
  const day = pick(['20250603', '20250604', '20250605']) ?? '';
  const add = {
    text: `adds the plan ${value}`,
    run: () => plans.addPlan(new ShiftPlan({ name: value, start, end: start.addDays(30), workList })),
    created: value,
  };
  // All other changes need a plan to work on.
  if (!plan) return [add];
  const { id, dateWorkMap, workList: kinds } = plan;
  const kind = pick(kinds)?.id ?? 0;
  // Ids count on from the number of kinds: a plan with two kinds gets a third with id 3.
  const newKind = new ShiftKind({ id: kinds.length + 1, index: kinds.length + 1, name: value });
  const shift = shiftOf(plan);
  // `copyWith` starts from the stored plan, but a map or list in `changed` was put together when
  // the changes were offered, and replaces the stored one as a whole.
  const change = (text: string, changed: Partial<ShiftPlan>) => ({
    text: `changes ${text} of ${id} ${shift}`,
    run: () => plans.updatePlan(id, stored => stored.copyWith(changed)),
  });
  // The end depends on the length of the value: b12 has three characters, so the plan ends 33 days
  // after 1 June, on 4 July.
  return [
    add,
    change(`the name to ${value}`, { name: value }),
    change(`the end to ${value.length}`, { end: start.addDays(30 + value.length) }),
    change(`${day} to ${kind}`, { dateWorkMap: new Map([...dateWorkMap, [day, kind]]) }),
    change(`the kinds, adding ${value}`, { workList: [...kinds, newKind] }),
    // The first kind stays: it tells which plan this is.
    change(`the kinds, without the last`, { workList: kinds.slice(0, Math.max(1, kinds.length - 1)) }),
    { text: `shows ${id} ${shift}`, run: () => plans.enableOnly(id) },
    { text: `deletes ${id} ${shift}`, run: () => plans.deletePlan(id), deleted: shift },
  ];
}

function plansOn({ services }: CloudDevice): readonly string[] {
  return services.get(arrangeManagerKey).plans.map(plan => {
    const { syncId, isSync } = plan;
    // The shift stands between a blank and a colon, the form in which a trial searches for created
    // values.
    return `plan ${shiftOf(plan)}: ${[syncId, isSync, JSON.stringify(plan.toCloudData())].join('|')}`;
  });
}

function shiftOf({ workList }: ShiftPlan): string {
  return workList[0]?.name ?? '';
}
