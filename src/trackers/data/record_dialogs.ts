import { ServiceKey, type Services } from '../../app_state/services.ts';
import type { TrackedTick } from '../../events/model/todo_trackers.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { identityProofKey } from '../../ui_common/identity/identity_proof.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { recordManagerKey } from './record_manager.ts';
import type { TrackerRecord } from './tracker_record.ts';

/**
 * Dialogs that are opened from elsewhere: from the calendar, or by a todo. They are provided where dialogs are drawn.
 */
export interface RecordDialogs {
  /** Opens a record in the editor. True when something was saved. */
  editRecord?(record: TrackerRecord, anchor?: Anchor): Promise<boolean>;
  /** Asks for the value of a record that a tick makes. Null: the todo is done without a record. */
  askTickValue?(record: TrackerRecord, tick: TrackedTick): Promise<string | null | 'cancelled'>;
}

export const recordDialogsKey = new ServiceKey<RecordDialogs>('recordDialogs');

/** Opens a record in the editor. That shows the value, so for a locked item it asks for a proof first. */
export async function editRecord(
  services: Services,
  record: TrackerRecord,
  anchor?: Anchor,
): Promise<boolean> {
  if (!(await isOwnerOf(services, record))) return false;
  return (await services.find(recordDialogsKey)?.editRecord?.(record, anchor)) ?? false;
}

/** Whether the user may see what an item holds. For a locked one it asks for a proof. */
export async function isOwnerOfItem(services: Services, name: string): Promise<boolean> {
  const item = services.get(recordManagerKey).categoryByName(name);
  if (!item.isLock) return true;
  return services.get(identityProofKey).authenticateToOpenNote(`解锁「${item.name}」追踪`, '解锁追踪');
}

/** Whether the user may see a record. For one of a locked item it asks for a proof. */
export async function isOwnerOf(services: Services, record: TrackerRecord): Promise<boolean> {
  const trackers = services.get(recordManagerKey);
  const { isLock } = trackers.categoryByName(record.name);
  if (!(await isOwnerOfItem(services, record.name))) return false;
  // Once the item is deleted, nothing tells the form that it was locked.
  if (!isLock || trackers.findRecordById(record.id)) return true;
  services.get(toastCenterKey).showWarningToast('找不到追踪记录');
  return false;
}
