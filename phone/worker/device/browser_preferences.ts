/*
 * Holds the preferences in memory and in the `preferences` store. `load` replaces the entries in
 * memory with the stored ones; `write` changes memory only after the store has taken the changes,
 * so a failed write leaves it as it was.
 */
import {
  isPreferenceValue,
  LoadedPreferences,
  type PreferenceEntries,
} from '../../../src/platform/loaded_preferences.ts';
import type { PreferenceChanges, PreferenceValue } from '../../../src/platform/preferences.ts';
import type { BrowserStore } from '../browser_store.ts';

export class BrowserPreferences extends LoadedPreferences {
  constructor(private readonly store: BrowserStore) {
    super();
  }

  async write(changes: PreferenceChanges): Promise<void> {
    const wanted = structuredClone(this.keepingUnread(changes));
    // Fails here for what cannot be stored.
    this.entriesWith(wanted);
    // A null becomes undefined, which removes the key from the store; false, 0 and an empty text
    // stay values.
    const values = Object.entries(wanted).map(([key, value]) => [key, value ?? undefined]);
    await this.store.write('preferences', Object.fromEntries(values));
    // Worked out again, as a `load` may have replaced the entries during the wait.
    this.entries = this.entriesWith(wanted);
  }

  /** Reads the preferences, which another tab may have changed, too. Gives what a page has to know now. */
  async load(): Promise<PreferenceChanges> {
    const before = this.entries;
    this.entries = readEntries(await this.store.readAll('preferences'));
    // Keys that have vanished are passed on as null, or the page would keep their old values.
    const gone = [...before.keys()].filter(key => !this.entries.has(key));
    return { ...Object.fromEntries(gone.map(key => [key, null])), ...this.all };
  }
}

function readEntries(stored: readonly (readonly [string, unknown])[]): PreferenceEntries {
  const entries = new Map<string, PreferenceValue>();
  for (const [key, value] of stored) if (isPreferenceValue(value)) entries.set(key, value);
  return entries;
}
