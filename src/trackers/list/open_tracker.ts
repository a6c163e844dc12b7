import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { isOwnerOfItem } from '../data/record_dialogs.ts';
import { recordManagerKey } from '../data/record_manager.ts';
import { type OpenedTracker, trackerPageKey } from './tracker_page_key.ts';

export type ShowTracker = (opened: OpenedTracker) => unknown;

/**
 * Opens a tracker, a locked one only for its owner. It gets a page of its own, unless the caller shows it elsewhere.
 */
export async function openTracker(
  services: Services,
  name: string,
  recordId?: string,
  show: ShowTracker = opened => services.get(pageOpenerKey).open(trackerPageKey, opened),
): Promise<void> {
  const trackers = services.get(recordManagerKey);
  // A tracker that is not in memory yet may be locked. If it cannot be read, the start has told why.
  if (!trackers.hasCategory(name)) await trackers.whenLoaded().catch(() => {});
  if (!(await isOwnerOfItem(services, name))) return;
  if (trackers.hasRecordsOrCategory(name)) show({ name, recordId });
  else services.get(toastCenterKey).showWarningToast('这个追踪项目已被删除');
}
