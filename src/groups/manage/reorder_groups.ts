import type { Services } from '../../app_state/services.ts';
import { offerToTakeBack } from '../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import type { EntityGroupStore } from '../store/entity_group_store.ts';

/**
 * Moves a group after a drag. `from` and `gap` are places in the list that a navigation shows, without the default
 * group.
 */
export function reorderGroups(
  services: Services,
  groups: EntityGroupStore,
  from: number,
  gap: number,
): Promise<void> {
  return moveByHand(services, groups, from, () => groups.reorderGroupByDrop(listed(groups), from, gap));
}

/** Moves the group in the place `from` and says so, with 撤销. */
export async function moveByHand(
  services: Services,
  groups: EntityGroupStore,
  from: number,
  move: () => Promise<void>,
): Promise<void> {
  const group = groups.groupsInTreeOrder[from];
  if (!group || !(await storedOrTold(services, move, '调整顺序未完成，请重试'))) return;
  if (listed(groups)[from] === group.uuid) return;
  offerToTakeBack(services, `已移动分组「${group.name}」`, async () => {
    const now = listed(groups).indexOf(group.uuid);
    await groups.reorderGroupByDrop(listed(groups), now, from < now ? from : from + 1);
  });
}

function listed({ groupsInTreeOrder }: EntityGroupStore): readonly string[] {
  return groupsInTreeOrder.map(({ uuid }) => uuid);
}
