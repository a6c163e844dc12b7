import type { Preferences } from './preferences.ts';

/**
 * Reads a preference that is a text in a form of its own. Null without one, and for one that cannot be read: that is
 * kept, and the user is told.
 */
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
    // The error is not logged, since it may quote the text.
  }
  console.error(`[Preferences] ${key} cannot be read`);
  preferences.reportUnread(key);
  return null;
}
