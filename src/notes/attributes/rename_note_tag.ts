import type { Services } from '../../app_state/services.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { noteManagerKey } from '../store/note_manager.ts';

/** An empty new name takes the tag from its notes. False when it stays as it was, and the user knows why. */
export async function renameNoteTag(
  services: Services,
  tag: string,
  newTag: string,
  failure: string,
): Promise<boolean> {
  const notes = services.get(noteManagerKey);
  // Nobody could tell the notes of the two apart again.
  if (newTag !== '' && notes.tagCounts.has(newTag)) {
    services.get(toastCenterKey).showWarningToast('已存在同名标签，请使用其他名称');
    return false;
  }
  return (await storedOrTold(services, () => notes.renameTag(tag, newTag), failure)) !== null;
}
