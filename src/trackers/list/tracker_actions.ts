import type { Services } from '../../app_state/services.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { offerToTakeBack } from '../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { identityProofKey, tellNoProof } from '../../ui_common/identity/identity_proof.ts';
import type { RecordCategory, RecordCategoryFields } from '../data/record_category.ts';
import { recordManagerKey } from '../data/record_manager.ts';

type SeenItem = Pick<RecordCategory, 'name' | 'isStar' | 'isLock'>;

// These actions reverse what the user saw when they pressed, so that a second press in a hurry changes nothing back.

export async function toggleTrackerStar(services: Services, { name, isStar }: SeenItem): Promise<void> {
  if (await changeTracker(services, name, { isStar: !isStar }))
    offerToTakeBack(services, isStar ? '已取消星标' : '已添加星标', () =>
      changeTracker(services, name, { isStar }),
    );
}

/** Locks a tracker, or unlocks it for whoever proves that it is theirs. */
export async function toggleTrackerLockWithVerification(
  services: Services,
  { name, isLock }: SeenItem,
): Promise<void> {
  const identity = services.get(identityProofKey);
  if (isLock) {
    if (!(await identity.authenticateToOpenNote(`解锁「${name}」`, '解锁追踪'))) return;
  } else if (!(await identity.canAuthenticate())) {
    tellNoProof(services, '加锁');
    return;
  }
  if (await changeTracker(services, name, { isLock: !isLock }))
    services.get(toastCenterKey).showSuccessToast(isLock ? `「${name}」已解锁` : `「${name}」已加锁`);
}

/** Deletes a tracker with all its records after a question. Gives how many there were; null when the tracker stays. */
export async function deleteTracker(services: Services, name: string): Promise<number | null> {
  const trackers = services.get(recordManagerKey);
  if (trackers.categoryByName(name).isLock) {
    const proof = services.get(identityProofKey);
    if (!(await proof.authenticateToOpenNote(`删除「${name}」追踪`, '删除追踪'))) return null;
  }
  const { length } = trackers.recordsOfName(name);
  const message = `确认删除「${name}」吗？\n\n这会同时删除该分类下的全部 ${length} 条追踪记录，且不可撤销。`;
  if (!(await services.get(presenterKey).showDeleteConfirmDialog(message, '删除追踪分类'))) return null;
  return storedOrTold(services, () =>
    trackers.change(edit => {
      const count = trackers.recordsOfName(name).length;
      edit.deleteItem(name);
      return count;
    }),
  );
}

/** Changes a tracker. False when that was not stored, or the tracker is gone. */
async function changeTracker(
  services: Services,
  name: string,
  fields: Changes<Omit<RecordCategoryFields, 'name'>>,
): Promise<boolean> {
  const change = () =>
    services.get(recordManagerKey).changeKnownCategory(name, item => item.copyWith(fields));
  return (await storedOrTold(services, change)) === true;
}
