import { LoadedPreferences } from '../loaded_preferences.ts';
import type { PreferenceChanges, PreferenceValue } from '../preferences.ts';
import type { HostCalls } from './host_calls.ts';

/**
 * Preferences that the host stores. It tells every window of each stored change, also the one that made it, so that all
 * see them in the same order.
 */
export class RemotePreferences extends LoadedPreferences {
  constructor(private readonly host: HostCalls) {
    super();
  }

  async write(changes: PreferenceChanges): Promise<void> {
    // Throws for a value that cannot be stored, before it is sent: on its way it might turn into one that can.
    this.entriesWith(changes);
    await this.host.writePreferences(this.keepingUnread(changes));
  }

  replaceAll(values: Readonly<Record<string, PreferenceValue>>): void {
    this.entries = new Map(Object.entries(values));
  }

  change(changes: PreferenceChanges): void {
    this.entries = this.entriesWith(changes);
  }
}
