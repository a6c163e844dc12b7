/*
 * Supplies the total and the number of items per group, the latter from a cached tally that is
 * renewed on demand when it is out of date.
 */
import type { RevisionCounter } from '../../base/change/change_notifier.ts';
import type { EntityGroupStore } from '../store/entity_group_store.ts';

/** The `counts` of `showGroupManagerSheet`: worked out once for each change, however many groups are listed. */
export function countsByGroup(
  groups: EntityGroupStore,
  source: RevisionCounter,
  items: () => readonly { readonly groupUuid: string }[],
) {
  let counted = { state: '', counts: new Map<string, number>() as ReadonlyMap<string, number> };
  return {
    source,
    total: () => items().length,
    ofGroup(uuid: string): number {
      // Either revision moving gives a new string, as '4 7' becomes '4 8'. The space keeps 1 and
      // 23 apart from 12 and 3.
      const state = `${source.value} ${groups.revision.value}`;
      if (counted.state !== state) {
        counted = { state, counts: groups.itemCountsByGroup(items().map(item => item.groupUuid)) };
      }
      return counted.counts.get(uuid) ?? 0;
    },
  };
}
