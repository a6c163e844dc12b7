import type { Listenable } from '../base/change/change_notifier.ts';
import type { PickedFile } from './files.ts';

/**
 * What the user has opened outside the app, and the app with it. It waits on the device until the window that works on
 * the data takes it, and nobody gets it a second time.
 */
export interface Launches {
  /** Something has come. */
  readonly arrivals: Listenable;
  /** The link that has waited longest. */
  takeLink(): Promise<string | null>;
  /** The same for calendar files. */
  takeFile(): Promise<PickedFile | null>;
}
