import type { CloudKind } from '../../cloud/cloud_kind.ts';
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
          // Each device numbers its plans by itself: what they are called there says nothing here.
          find: ({ id }) => plans.plans.find(({ syncId }) => syncId === Number(id)) ?? null,
          put: (plan, present, isUnsent) =>
            plans.takePlan(edit, plan.copyWith({ isSync: !isUnsent }), present),
          remove: (_, present) => present && edit.put(String(present.id), null, { sync: false }),
        }),
      ),
    merge: ({ mine, theirs, previous }) => {
      // What was deleted elsewhere comes back for somebody's work.
      if (!theirs) return !previous || isEdited(mine, previous) ? mine : null;
      if (!previous) return mine.copyWith({ syncId: theirs.syncId });
      return mergePlan({ mine, theirs, previous });
    },
    afterPull: () => keepOneEnabled(plans),
  };
}

/** Two devices may each have put one on the calendar. All keep the one that the account had first. */
async function keepOneEnabled(plans: ArrangeManager): Promise<void> {
  const enabled = plans.plans.filter(({ enable }) => enable);
  const [first] = enabled.toSorted((a, b) => a.syncId - b.syncId);
  if (!first || enabled.length < 2 || first.syncId === 0) return;
  for (const { id } of enabled) {
    if (id !== first.id) await plans.updatePlan(id, plan => plan.copyWith({ enable: false }));
  }
}
