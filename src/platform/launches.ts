import type { Listenable } from '../base/change/change_notifier.ts';
import type { PickedFile } from './files.ts';

/**
 * What the user has opened outside the app, and the app with it. It waits on the device until the window that works on
 * the data takes it, and nobody gets it a second time.
 */
export interface Launches {
  /** Something has come. */
  readonly arrivals: Listenable;
  /** All links that wait, in the order in which they came. */
  takeLinks(): Promise<readonly string[]>;
  /** The calendar file that has waited longest. */
  takeFile(): Promise<PickedFile | null>;
}
