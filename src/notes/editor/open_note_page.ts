import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { identityProofKey } from '../../ui_common/identity/identity_proof.ts';
import { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';
import { notePageKey } from './note_page_key.ts';

/**
 * Opens a note for writing, a locked one only for its owner. It gets a page of its own, unless the caller shows it
 * elsewhere.
 */
export async function openNote(
  services: Services,
  noteId: string,
  show: (noteId: string) => unknown = id => services.get(pageOpenerKey).open(notePageKey, id),
): Promise<void> {
  const notes = services.get(noteManagerKey);
  // A note that is not in memory yet may be locked. If it cannot be read, the start has told why.
  if (!notes.getNoteById(noteId)) await notes.whenLoaded().catch(() => {});
  if (notes.getNoteById(noteId)?.isLock) {
    const isOwner = await services.get(identityProofKey).authenticateToOpenNote('验证后打开便签', '解锁便签');
    if (!isOwner) return;
  }
  if (notes.getNoteById(noteId)) show(noteId);
  else services.get(toastCenterKey).showErrorToast('找不到便签');
}

export async function createNoteFor(services: Services): Promise<void> {
  const create = () => services.get(noteManagerKey).createNote(new Note({ colorValue: 0 }));
  const note = await storedOrTold(services, create, '创建便签失败，请重试');
  if (note) await openNote(services, note.id);
}
