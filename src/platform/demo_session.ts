import type { PreferenceChanges } from './preferences.ts';

/**
 * Shows examples in place of the user's data, which stay as they are and go on ringing. The examples have a data folder
 * of their own. All windows load their page anew for it, so a call that succeeds never returns.
 */
export interface DemoSession {
  /**
   * Opens the examples; `preferences` are those that their folder begins with. When this fails, nothing has changed.
   */
  open(preferences: PreferenceChanges): Promise<void>;
  /** Removes the folder of the examples, with all that was done in it. */
  close(): Promise<void>;
}
