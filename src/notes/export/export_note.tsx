import type { Services } from '../../app_state/services.ts';
import { usageEventsKey } from '../../app_state/usage_events.ts';
import type { NoteExportFormat } from '../../richtext/export/note_export.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { identityProofKey } from '../../ui_common/identity/identity_proof.ts';
import type { Note } from '../store/note.ts';
import { noteManagerKey } from '../store/note_manager.ts';

/** Shows the note as a card that can be saved as a picture. */
export async function exportNoteImage(services: Services, noteId: string): Promise<void> {
  const note = await noteToExport(services, noteId);
  if (!note) return;
  const { showNoteImageSheet } = await import('./note_image_sheet.tsx');
  await showNoteImageSheet(services, note);
}

/** Shows the text of the note, to be copied. */
export async function showNoteExport(
  services: Services,
  noteId: string,
  format: NoteExportFormat,
): Promise<void> {
  services.get(usageEventsKey).record('export_note', { format });
  const note = await noteToExport(services, noteId);
  if (!note) return;
  const { showNoteTextSheet } = await import('./note_text_sheet.tsx');
  await showNoteTextSheet(services, note, format);
}

/**
 * The note with all that was written in it. Null when it cannot be saved, is gone, or the user has not proved that it
 * is theirs.
 */
async function noteToExport(services: Services, noteId: string): Promise<Note | null> {
  const notes = services.get(noteManagerKey);
  if (notes.getNoteById(noteId)?.isLock && !notes.editors.isOpen(noteId)) {
    const isOwner = await services.get(identityProofKey).authenticateToOpenNote('验证后导出便签', '解锁便签');
    if (!isOwner) return null;
  }
  await notes.editors.flush().catch(error => console.error('[NoteExport]', error));
  if (notes.editors.isEditing(noteId)) {
    services.get(toastCenterKey).showOverlayToast('便签保存未完成，请稍后重试');
    return null;
  }
  return notes.getNoteById(noteId);
}
