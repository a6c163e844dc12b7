import type { Services } from '../../app_state/services.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { identityProofKey, tellNoProof } from '../../ui_common/identity/identity_proof.ts';
import type { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { changeNoteFields } from './change_note_fields.ts';

// These actions reverse what the user saw when they pressed, so that a second press in a hurry changes nothing back.

export function toggleNoteStar(services: Services, { id, isStar }: Note): Promise<boolean> {
  return changeNoteFields(services, id, { isStar: !isStar }, isStar ? '已取消星标' : '已添加星标');
}

/** Locks or unlocks a note. `isOpen`: whoever has the note open has proved already that it is theirs. */
export async function toggleNoteLock(
  services: Services,
  { id, isLock }: Note,
  { isOpen = false } = {},
): Promise<void> {
  const identity = services.get(identityProofKey);
  const toasts = services.get(toastCenterKey);
  if (isLock) {
    const isOwner = isOpen || (await identity.authenticateToOpenNote('验证后解锁便签', '解锁便签'));
    if (isOwner) await changeNoteFields(services, id, { isLock: false }, '便签已解锁');
  } else if (!(await identity.canAuthenticate())) {
    tellNoProof(services, '加锁');
  } else if (await changeNoteFields(services, id, { isLock: true })) {
    toasts.showSuccessToast('便签已加锁');
  }
}

/** Deletes a note after a question. True when it is deleted. */
export async function deleteNoteWithConfirm(
  services: Services,
  { id, title }: Note,
  message = `确定要删除便签「${title || '无标题'}」吗？`,
): Promise<boolean> {
  const question = `${message}\n此操作不可撤销。`;
  if (!(await services.get(presenterKey).showDeleteConfirmDialog(question, '删除便签'))) return false;
  const notes = services.get(noteManagerKey);
  const isDeleted = await storedOrTold(services, () => notes.deleteNote(id), '便签删除失败，请重试');
  if (isDeleted) services.get(toastCenterKey).showSuccessToast('便签已删除');
  return isDeleted === true;
}
