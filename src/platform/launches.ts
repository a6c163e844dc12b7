import type { Listenable } from '../base/change/change_notifier.ts';
import type { PickedFile } from './files.ts';

/**
 * Links and files that the user has opened outside the app, which opened the app with them. They wait on the device
 * until the window that works on the data takes them.
 */
export interface Launches {
  /** Notifies when a link or a file has come. */
  readonly arrivals: Listenable;
  /** Takes the link that has waited longest. */
  takeLink(): Promise<string | null>;
  /**
   * Takes a calendar file in the same way. It goes to a window only once, but to the next window again until
   * `settleFile`: reading takes a while, and the page may be loaded anew meanwhile.
   */
  takeFile(): Promise<PickedFile | null>;
  /** Called once the user sees what is in the file, or was told why not. */
  settleFile(): Promise<void>;
}
