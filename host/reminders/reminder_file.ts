import { basename } from 'node:path';
import {
  noNotes,
  notesToText,
  type ReminderNotes,
  type ReminderStorage,
  readNotes,
} from '../../device/reminders/reminder_notes.ts';
import { keepDamaged, readFileIfAny, replaceFile } from '../device/disk.ts';
import type { FileNeeds } from '../device/held_file.ts';

/** Keeps the reminders in one JSON file, replaced as a whole: the old plan and the new one are never mixed. */
export class ReminderFile implements ReminderStorage {
  constructor(
    private readonly path: string,
    private readonly needs: FileNeeds = {},
  ) {}

  /** Reads the plan. A damaged file keeps nobody from starting, as the window plans anew as soon as it opens. */
  async read(): Promise<ReminderNotes> {
    const content = await readFileIfAny(this.path);
    if (!content) return noNotes;
    const notes = readNotes(new TextDecoder().decode(content));
    if (notes) return notes;
    console.error('[ReminderFile] the plan cannot be read');
    try {
      const keptAs = basename(await keepDamaged(this.path));
      await this.write(noNotes);
      this.needs.repaired?.({ name: basename(this.path), savedRows: 0, keptAs });
    } catch (error) {
      console.error('[ReminderFile]', error);
    }
    return noNotes;
  }

  async write(notes: ReminderNotes): Promise<void> {
    this.needs.folder?.check();
    await replaceFile(this.path, notesToText(notes));
    this.needs.folder?.check();
  }
}
