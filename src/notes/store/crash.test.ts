/*
 * Kills a writing process five times on one data folder, and after each kill opens the notes again
 * to compare what they show with what the writer had confirmed.
 */
import { fileURLToPath } from 'node:url';
import { expect, test } from 'vitest';
import { killWhileWriting } from '../../../host/testing/kill_while_writing.ts';
import { createTestDevice } from '../../../host/testing/test_device.ts';
import { noteHtmlToDelta } from '../../richtext/delta/html_to_delta.ts';
import { openNotes } from './fixtures/test_notes.ts';
import { draftOf } from './note_draft_file.ts';

const writer = fileURLToPath(new URL('../../../tests/harness/note_writer.ts', import.meta.url));

test('whenever the app is killed, every confirmed word of a note is there when it is opened again', async () => {
  let device = await createTestDevice();
  // Kept across the kills, so that notes of earlier rounds are checked again. A later line for the
  // same note replaces its count.
  const confirmed = new Map<string, number>();
  for (let kill = 0; kill < 5; kill++) {
    for (const line of await killWhileWriting(writer, device.dataFolder)) {
      const [id = '', words] = line.split(' ');
      confirmed.set(id, Number(words));
    }
    device = await device.reopen();
    const { notes } = await openNotes(device);
    for (const [id, words] of confirmed) {
      const note = notes.getNoteById(id);
      if (!note) throw new Error(`Note ${id} is missing`);
      const stored = noteHtmlToDelta(note.content);
      // `recover` gives null when there is no draft or it equals the stored document; the stored
      // text must then hold the words.
      const shown = (await draftOf(notes.drafts, note).recover(stored)) ?? stored;
      expect(String(shown[0]?.insert).trim().length).toBeGreaterThanOrEqual(words);
    }
  }
  await device.dispose();
});
