import type { PreferenceChanges, Preferences, PreferenceValue } from './preferences.ts';
import { UnreadData } from './unread_data.ts';

export type PreferenceEntries = ReadonlyMap<string, PreferenceValue>;

/** Preferences that are all in memory; where they are stored is left to the class that extends it. */
export abstract class LoadedPreferences implements Preferences {
  readonly unread = new UnreadData();
  protected entries: PreferenceEntries = new Map();
  private readonly unreadValues = new Map<string, PreferenceValue>();

  get all(): Readonly<Record<string, PreferenceValue>> {
    return Object.fromEntries(this.entries);
  }

  has(key: string): boolean {
    return this.entries.has(key);
  }

  getBool(key: string): boolean | null {
    const value = this.entries.get(key);
    return typeof value === 'boolean' ? value : null;
  }

  getNumber(key: string): number | null {
    const value = this.entries.get(key);
    return typeof value === 'number' ? value : null;
  }

  getString(key: string): string | null {
    const value = this.entries.get(key);
    return typeof value === 'string' ? value : null;
  }

  getStrings(key: string): readonly string[] | null {
    const value = this.entries.get(key);
    return typeof value === 'object' ? value : null;
  }

  reportUnread(key: string): void {
    const value = this.entries.get(key);
    if (value === undefined) return;
    this.unreadValues.set(key, value);
    this.unread.add(key, key);
  }

  abstract write(changes: PreferenceChanges): Promise<void>;

  /** What every write has to store: `changes`, and under new keys the unread values that they would replace. */
  protected keepingUnread(changes: PreferenceChanges): PreferenceChanges {
    const kept = Object.keys(changes).flatMap(key => {
      const value = this.unreadValues.get(key);
      if (value === undefined || value !== this.entries.get(key)) return [];
      return [[`unread:${crypto.randomUUID()}:${key}`, value] as const];
    });
    return { ...Object.fromEntries(kept), ...changes };
  }

  /** The preferences after these changes. Throws for a value that cannot be stored. */
  protected entriesWith(changes: PreferenceChanges): PreferenceEntries {
    const next = new Map(this.entries);
    for (const [key, value] of Object.entries(changes)) {
      if (value === null) next.delete(key);
      else if (isPreferenceValue(value)) next.set(key, value);
      else throw new TypeError(`The preference ${key} has a value that cannot be stored`);
    }
    return next;
  }
}

export function isPreferenceValue(value: unknown): value is PreferenceValue {
  if (Array.isArray(value)) return value.every(entry => typeof entry === 'string');
  return typeof value === 'boolean' || typeof value === 'string' || Number.isFinite(value);
}
