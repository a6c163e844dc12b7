import type { PreferenceChanges } from './preferences.ts';

/**
 * Shows examples in place of the user's data, which is left as it is and goes on ringing. They have a data folder of
 * their own. All windows load their page anew for it, and a call that succeeds has nobody to come back to.
 */
export interface DemoSession {
  /** `preferences` are those that the new folder begins with. When this fails, nothing has changed. */
  open(preferences: PreferenceChanges): Promise<void>;
  /** The folder goes, with all that was done in it. */
  close(): Promise<void>;
}
