import { join } from 'node:path';
import { AppFolders } from '../../host/device/app_folders.ts';
import { FolderDatabases } from '../../host/device/folder_databases.ts';
import type { Writer } from '../../host/testing/kill_while_writing.ts';
import { noEffects } from '../../src/app_state/effects.ts';
import { noUsageEvents } from '../../src/app_state/usage_events.ts';
import { SystemClock } from '../../src/base/time/clock.ts';
import { Note } from '../../src/notes/store/note.ts';
import { draftOf } from '../../src/notes/store/note_draft_file.ts';
import { NoteManager } from '../../src/notes/store/note_manager.ts';
import { deltaToNoteHtml } from '../../src/richtext/delta/delta_to_html.ts';
import { DayChanges } from '../../src/storage/day_changes.ts';

const wordsPerNote = 20;

/** Writes notes word by word, as the editor does: the draft with each word, now and then the note, and tags meanwhile. */
export const write: Writer = async (folder, confirm) => {
  const clock = new SystemClock();
  const files = await AppFolders.open(join(folder, 'files'));
  const notes = new NoteManager({
    device: { databases: new FolderDatabases(folder), files, clock, isDemo: false },
    settings: { noteSortMode: 'updatedAt' },
    days: new DayChanges(clock),
    effects: noEffects,
    usage: noUsageEvents,
  });
  await notes.load();
  for (;;) {
    const note = await notes.createNote(new Note({}));
    const draft = draftOf(notes.drafts, note);
    for (let words = 1; words <= wordsPerNote; words++) {
      const document = [{ insert: `${'字'.repeat(words)}\n` }];
      await draft.write(document);
      confirm(`${note.id} ${words}`);
      if (words % 3 > 0) continue;
      await Promise.all([
        notes.saveNote(note.id, stored => stored.copyWith({ content: deltaToNoteHtml(document) })),
        notes.saveNote(note.id, stored => stored.copyWith({ tag: `${words}` })),
      ]);
      await draft.discardIfSaved(document);
    }
  }
};
