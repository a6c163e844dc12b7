import type { UnreadData } from './unread_data.ts';

export type PreferenceValue = boolean | number | string | readonly string[];

/** Null removes the key. */
export type PreferenceChanges = Readonly<Record<string, PreferenceValue | null>>;

/**
 * The key-value store of settings and small states. Everything is read once when it opens, so reading never
 * waits; a write changes what is read only when it is safely stored.
 */
export interface Preferences {
  has(key: string): boolean;
  /** These give null for a missing key and for a value of another type. */
  getBool(key: string): boolean | null;
  getNumber(key: string): number | null;
  getString(key: string): string | null;
  getStrings(key: string): readonly string[] | null;
  /** Values that whoever owns them could not read. */
  readonly unread: UnreadData;
  /** The user hears of it, and what is stored next in its place leaves it under another key. */
  reportUnread(key: string): void;
  /** All changes are stored, or none and the call fails. */
  write(changes: PreferenceChanges): Promise<void>;
}
