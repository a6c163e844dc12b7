import type { Ringer } from '../../../device/reminders/host_reminders.ts';
import {
  noNotes,
  notesToText,
  type ReminderNotes,
  type ReminderStorage,
  readNotes,
} from '../../../device/reminders/reminder_notes.ts';
import { type BrowserStore, resultOf } from '../browser_store.ts';
import { ownerKey } from '../tab_data.ts';

const key = 'reminders';

export class StoredReminders implements ReminderStorage {
  constructor(
    private readonly store: BrowserStore,
    private readonly tab: string,
  ) {}

  async read(): Promise<ReminderNotes> {
    const text = await this.store.read('notes', key);
    return (typeof text === 'string' && readNotes(text)) || noNotes;
  }

  /** A tab that was frozen may wake up when another one has the data, and knows more. */
  write(notes: ReminderNotes): Promise<void> {
    return this.store.change('notes', async store => {
      if ((await resultOf(store.get(ownerKey))) === this.tab) store.put(notesToText(notes), key);
    });
  }
}

/** The page itself rings and shows notices. */
export const pageRinger: Ringer = {
  ring() {},
  silence() {},
  leaveNotices() {},
  abilities: async () => ({ notices: false, alarms: false }),
};
