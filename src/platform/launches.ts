import type { Listenable } from '../base/change/change_notifier.ts';
import type { PickedFile } from './files.ts';

/**
 * What the user has opened outside the app, and the app with it. It waits on the device until the window that works on
 * the data takes it.
 */
export interface Launches {
  /** Something has come. */
  readonly arrivals: Listenable;
  /** The link that has waited longest. */
  takeLink(): Promise<string | null>;
  /**
   * The same for calendar files. A window gets each one once, but until it settles the file, the next window gets it
   * again: reading takes a while, and the page may be loaded anew meanwhile.
   */
  takeFile(): Promise<PickedFile | null>;
  /** The user sees what is in the file, or was told why not. */
  settleFile(): Promise<void>;
}
