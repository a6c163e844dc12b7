import type { Preferences } from './preferences.ts';

/** Reads a text in a form of its own. Null for none, and for one that cannot be read: it is kept, and the user hears of it. */
export function readPreference<T>(
  preferences: Preferences,
  key: string,
  read: (text: string) => T | null,
): T | null {
  const text = preferences.getString(key);
  if (!text) return null;
  try {
    const value = read(text);
    if (value !== null) return value;
  } catch {
    // What the error says may quote the text.
  }
  console.error(`[Preferences] ${key} cannot be read`);
  preferences.reportUnread(key);
  return null;
}
