import { isJsonObject } from '../../base/text/json_object.ts';
import type { CloudKind, PulledRow } from '../../cloud/cloud_kind.ts';
import { isEdited, mergePlan } from '../shifts/plan/merge_plan.ts';
import { ShiftPlan } from '../shifts/plan/shift_plan.ts';
import type { ArrangeManager } from '../shifts/store/arrange_manager.ts';

export function cloudPlans(plans: ArrangeManager): CloudKind<ShiftPlan> {
  return {
    entityType: 'arrange',
    label: '排班',
    toPushItem: plan => ({ clientId: String(plan.id), data: plan.toCloudData() }),
    withRemoteId: (plan, remoteId) => plan.copyWith({ syncId: Number(remoteId) }),
    fromRow: (row, present) => ShiftPlan.fromCloudRow(row).copyWith({ id: present?.id }),
    change: work =>
      plans.change(edit =>
        work({
          find: row =>
            plans.plans.find(({ syncId }) => syncId === Number(row.id)) ??
            plans.plans.find(plan => isCopyOf(plan, row)) ??
            null,
          put: (plan, present, isUnsent) =>
            plans.takePlan(edit, plan.copyWith({ isSync: !isUnsent }), present),
          remove: (_, present) => present && edit.put(String(present.id), null, { sync: false }),
        }),
      ),
    merge: ({ mine, theirs, previous }) => {
      // A plan that was deleted elsewhere comes back if somebody has worked on it here.
      if (!theirs) return !previous || isEdited(mine, previous) ? mine : null;
      if (!previous) return mine.syncId === 0 ? theirs : mine.copyWith({ syncId: theirs.syncId });
      return mergePlan({ mine, theirs, previous });
    },
    afterPull: () => keepOneEnabled(plans),
  };
}

/**
 * Whether a plan that has no id of the cloud yet is the one in this row. Each device numbers its plans by itself: only
 * in a copied data folder do equal numbers mean the same plan.
 */
function isCopyOf(plan: ShiftPlan, row: PulledRow): boolean {
  if (plan.syncId > 0 || String(plan.id) !== row.clientId || !isJsonObject(row.data)) return false;
  const [mine, theirs] = [plan.toCloudData(), ShiftPlan.fromCloudRow(row).toCloudData()];
  const isSame = (name: string) => JSON.stringify(mine[name]) === JSON.stringify(theirs[name]);
  return (
    isSame('start') && isSame('end') && (isSame('name') || (plan.workList.length > 0 && isSame('work_list')))
  );
}

/** Two devices may each have put a plan on the calendar. All of them then keep the one that the account had first. */
async function keepOneEnabled(plans: ArrangeManager): Promise<void> {
  const enabled = plans.plans.filter(({ enable }) => enable);
  const [first] = enabled.toSorted((a, b) => a.syncId - b.syncId);
  if (!first || enabled.length < 2 || first.syncId === 0) return;
  for (const { id } of enabled) {
    if (id !== first.id) await plans.updatePlan(id, plan => plan.copyWith({ enable: false }));
  }
}
