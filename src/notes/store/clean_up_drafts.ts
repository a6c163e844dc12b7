import { noteHtmlToDelta } from '../../richtext/delta/html_to_delta.ts';
import type { Note } from './note.ts';
import { draftOf } from './note_draft_file.ts';
import type { NoteDrafts } from './note_drafts.ts';

/** Removes drafts that the notes hold already, before a sign-out: it would keep these notes on the device. */
export async function cleanUpDrafts(
  drafts: NoteDrafts,
  notes: readonly Note[],
  accountId = 0,
): Promise<void> {
  const ids = await drafts.noteIdsWithDrafts(accountId);
  for (const note of notes.filter(({ id }) => ids.has(id))) {
    try {
      await draftOf(drafts, note, accountId).discardIfSaved(noteHtmlToDelta(note.content));
    } catch (error) {
      console.error(`保留未能确认已保存的便签恢复副本：${error}`);
    }
  }
}
