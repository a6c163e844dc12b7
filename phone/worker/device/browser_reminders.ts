import type { Ringer } from '../../../device/reminders/host_reminders.ts';
import {
  noNotes,
  notesToText,
  type ReminderNotes,
  type ReminderStorage,
  readNotes,
} from '../../../device/reminders/reminder_notes.ts';
import type { PlannedReminder } from '../../../src/platform/reminders.ts';
import { type BrowserStore, resultOf } from '../browser_store.ts';
import { ownerKey } from '../tab_data.ts';
import { noteTold, readTellers } from './told_reminders.ts';

const key = 'reminders';

export class StoredReminders implements ReminderStorage {
  constructor(
    private readonly store: BrowserStore,
    private readonly tab: string,
  ) {}

  /** Reads the notes, but for what rang here unheard and was pushed as well: that was seen. */
  async read(): Promise<ReminderNotes> {
    const [text, tellers] = await Promise.all([this.store.read('notes', key), readTellers(this.store)]);
    const notes = (typeof text === 'string' && readNotes(text)) || noNotes;
    const told = notes.told.filter(
      ({ reminder, state }) => state !== 'ringing' || tellers.get(reminder.pushName ?? '') !== 'push',
    );
    return { ...notes, told };
  }

  /** Writes the notes, unless another tab has the data: this one may have been frozen, and the other knows more. */
  write(notes: ReminderNotes): Promise<void> {
    return this.store.change('notes', async store => {
      if ((await resultOf(store.get(ownerKey))) === this.tab) store.put(notesToText(notes), key);
    });
  }
}

/**
 * Finds reminders that were pushed. The others are told by this page from now on, and a push of them makes no sound.
 */
export async function findPushed(
  store: BrowserStore,
  due: readonly PlannedReminder[],
): Promise<readonly PlannedReminder[]> {
  const before = await noteTold(
    store,
    due.flatMap(({ pushName }) => pushName ?? []),
    'page',
  );
  return due.filter(({ pushName }) => before.get(pushName ?? '') === 'push');
}

/** The page itself rings and shows notices. */
export const pageRinger: Ringer = {
  ring() {},
  tellMissed() {},
  silence() {},
  leaveToWindow() {},
  abilities: async () => ({
    // Browsers on iPhones have it only in apps on the home screen.
    notices: 'Notification' in globalThis && Notification.permission === 'granted',
    alarms: false,
  }),
};
