/*
 * Waits for the groups to load before something that lists them may open. A failure is logged,
 * shown as a toast and turned into false, so callers need no catch.
 */
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { EntityGroupStore } from '../store/entity_group_store.ts';

/** What lists the groups opens only once all are there. */
export async function loadedOrTold(services: Services, groups: EntityGroupStore): Promise<boolean> {
  try {
    await groups.whenLoaded();
    return true;
  } catch (error) {
    console.error('[loadedOrTold]', error);
    services.get(toastCenterKey).showErrorToast('分组加载未完成，请重试');
    return false;
  }
}
