/*
 * Lets the sync queue work with the plan store. Reads go straight to the manager's list in memory,
 * while answers and plans from outside are written through its edits, so memory and database
 * change together.
 */
import type { SyncedKind } from '../../../cloud/synced_kind.ts';
import { ShiftPlan } from '../plan/shift_plan.ts';
import type { ArrangeManager } from './arrange_manager.ts';

export function syncedPlans(plans: ArrangeManager): SyncedKind<ShiftPlan> {
  return {
    entityType: 'arrange',
    priority: 37,
    get isLoaded() {
      return plans.isLoaded;
    },
    records: () => plans.plans,
    find: id => plans.findPlan(Number(id)),
    idOf: ({ id }) => String(id),
    remoteIdOf: ({ syncId }) => (syncId > 0 ? String(syncId) : ''),
    isUnsent: ({ isSync }) => !isSync,
    titleOf: ({ name }) => name,
    toPayload: plan => plan.toJson(),
    fromPayload: ShiftPlan.fromJson,
    deletionPayload: plan => plan.toJson(),
    // The plan may have changed while it was being sent. Then it is no longer the `sent` object:
    // it gets its cloud id but stays unsent.
    acknowledge: (sent, { syncId }) =>
      plans.change(edit =>
        edit.acknowledge(String(sent.id), plan =>
          plan.copyWith({ syncId, ...(plan === sent && { isSync: true }) }),
        ),
      ),
    takeOff: goes => plans.deleteSyncedPlans(goes),
    takeIn: own =>
      plans.change(edit => {
        for (const plan of own) edit.put(String(plan.id), plan, { sync: false });
      }),
  };
}
