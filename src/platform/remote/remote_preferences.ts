import { LoadedPreferences } from '../loaded_preferences.ts';
import type { PreferenceChanges, PreferenceValue } from '../preferences.ts';
import type { HostCalls } from './host_calls.ts';

/** The host tells every window of each stored change, also the one that asked for it, so all see the same order. */
export class RemotePreferences extends LoadedPreferences {
  constructor(private readonly host: HostCalls) {
    super();
  }

  async write(changes: PreferenceChanges): Promise<void> {
    // Fails here for what cannot be stored: on its way it might turn into something that can.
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
