import type { UnreadData } from './unread_data.ts';

export type PreferenceValue = boolean | number | string | readonly string[];

/** New values by their keys. Null removes a key. */
export type PreferenceChanges = Readonly<Record<string, PreferenceValue | null>>;

/**
 * The key-value store of settings and small states. All is read once when it opens, so reading never waits. What is
 * read changes only once a write is safely stored.
 */
export interface Preferences {
  has(key: string): boolean;
  /** Each gives null for a missing key and for a value of another type. */
  getBool(key: string): boolean | null;
  getNumber(key: string): number | null;
  getString(key: string): string | null;
  getStrings(key: string): readonly string[] | null;
  /** Values that their owners could not read. */
  readonly unread: UnreadData;
  /**
   * Reports a value that its owner could not read. The user is told, and the next value for the key leaves the old one
   * under another key.
   */
  reportUnread(key: string): void;
  /** Stores all of these changes, or fails and stores none. */
  write(changes: PreferenceChanges): Promise<void>;
}
