import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { noteManagerKey } from '../store/note_manager.ts';

/**
 * Does what an earlier window did not come to. Notes get the last words that were written in them, which would else
 * show only once they are opened; new notes in which nothing was written are deleted.
 */
export async function takeUpDrafts(services: Services, startedAt: number): Promise<void> {
  const notes = services.get(noteManagerKey);
  const idsWithDrafts = await notes.drafts.noteIdsWithDrafts(0);
  const left = notes.notes.filter(({ id, title, content, remoteId, createdAt }) => {
    const isEmpty = !title && !content && !remoteId && createdAt.instant < startedAt;
    return isEmpty || idsWithDrafts.has(id);
  });
  if (left.length === 0) return;
  const { OpenNote } = await import('./open_note.ts');
  const needs = { notes, clock: services.get(deviceKey).clock, toasts: services.get(toastCenterKey) };
  for (const { id } of left) {
    // The user may have begun to write in the note meanwhile.
    if (notes.editors.isOpen(id)) continue;
    const note = new OpenNote(id, needs);
    await note.open();
    if (await note.release()) continue;
    // The draft stays for the next time.
    note.giveUp();
    await note.release();
  }
}
