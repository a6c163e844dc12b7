import type { Services } from '../../app_state/services.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { changeByHand } from '../../ui_common/feedback/change_by_hand.ts';
import { storedOrTold } from '../../ui_common/feedback/stored_or_told.ts';
import type { NoteFields } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';

/**
 * Sets these fields on the note as it is stored by now: its text may have been written on meanwhile. False when that
 * could not be done, which the user has been told.
 */
export async function changeNoteFields(
  services: Services,
  id: string,
  fields: Changes<NoteFields>,
  /** A message that says what has happened, with 撤销. Without it, the caller tells the user. */
  text: string | null = null,
): Promise<boolean> {
  const notes = services.get(noteManagerKey);
  const save = () => notes.saveNote(id, note => note.copyWith(fields));
  const stored = () => storedOrTold(services, save, '便签保存失败，请重试');
  return (await changeByHand(services, stored, saved => saved && text)) !== null;
}
