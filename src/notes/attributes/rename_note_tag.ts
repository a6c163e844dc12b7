import type { Services } from '../../app_state/services.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { noteManagerKey } from '../store/note_manager.ts';

/**
 * Renames a tag; an empty name takes it from its notes. False when the tag stays as it was, which the user has been
 * told.
 */
export async function renameNoteTag(
  services: Services,
  tag: string,
  newTag: string,
  failure: string,
): Promise<boolean> {
  const notes = services.get(noteManagerKey);
  // Otherwise nobody could tell the notes of the two tags apart again.
  if (newTag !== '' && notes.tagCounts.has(newTag)) {
    services.get(toastCenterKey).showWarningToast('已存在同名标签，请使用其他名称');
    return false;
  }
  return (await storedOrTold(services, () => notes.renameTag(tag, newTag), failure)) !== null;
}
