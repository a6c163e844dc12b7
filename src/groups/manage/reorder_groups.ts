import type { Services } from '../../app_state/services.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import type { EntityGroupStore } from '../store/entity_group_store.ts';

/** After a drag in a navigation: places among the groups as it lists them, without the default one. */
export async function reorderGroups(
  services: Services,
  groups: EntityGroupStore,
  from: number,
  gap: number,
): Promise<void> {
  const listed = groups.groupsInTreeOrder.map(({ uuid }) => uuid);
  const reorder = () => groups.reorderGroupByDrop(listed, from, gap);
  await storedOrTold(services, reorder, '调整顺序未完成，请重试');
}
