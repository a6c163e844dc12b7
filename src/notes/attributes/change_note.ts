import type { Services } from '../../app_state/services.ts';
import type { Changes } from '../../base/record/record_fields.ts';
import { SqlError } from '../../platform/sqlite.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { NoteFields } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';

/**
 * Sets these fields on the note as it is stored by now: its text may have been written on meanwhile. False when that
 * could not be done, which the user has been told.
 */
export function changeNote(services: Services, id: string, fields: Changes<NoteFields>): Promise<boolean> {
  const notes = services.get(noteManagerKey);
  return storedOrTold(services, '便签保存失败，请重试', () =>
    notes.saveNote(id, note => note.copyWith(fields)),
  );
}

/** False when it failed. Why the database refused something, the store has said. */
export async function storedOrTold(
  services: Services,
  failureText: string,
  change: () => Promise<unknown>,
): Promise<boolean> {
  try {
    await change();
    return true;
  } catch (error) {
    if (!(error instanceof SqlError)) services.get(toastCenterKey).showErrorToast(failureText);
    return false;
  }
}
