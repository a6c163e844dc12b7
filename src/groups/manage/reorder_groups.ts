import type { Services } from '../../app_state/services.ts';
import type { EntityGroupStore } from '../store/entity_group_store.ts';
import { changeOrTell } from './change_or_tell.ts';

/** After a drag in a navigation: places among the groups as it lists them, without the default one. */
export async function reorderGroups(
  services: Services,
  groups: EntityGroupStore,
  from: number,
  gap: number,
): Promise<void> {
  const listed = groups.groupsInTreeOrder.map(({ uuid }) => uuid);
  const reorder = () => groups.reorderGroupByDrop(listed, from, gap);
  await changeOrTell(services, reorder, '调整顺序未完成，请重试');
}
