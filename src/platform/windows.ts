import type { Listenable } from '../base/change/change_notifier.ts';
import type { Cancel } from '../base/time/clock.ts';

const goOnParameter = 'here';

/**
 * The address for a window that the user opens to go on with the app there: the window that works on the data hands
 * over to it.
 */
export function addressToGoOn(app: string): string {
  const address = new URL(app);
  address.searchParams.set(goOnParameter, '');
  return address.href;
}

/**
 * Whether a window was opened to go on with the app. `address` lacks the wish, so that a window that is loaded again
 * does not repeat it.
 */
export function readAddressToGoOn(page: string): { readonly goesOn: boolean; readonly address: string } {
  const address = new URL(page);
  const goesOn = address.searchParams.has(goOnParameter);
  address.searchParams.delete(goOnParameter);
  return { goesOn, address: address.href };
}

/** The owner works on the databases; every other window shows its data and sends it changes. */
export type WindowRole = 'owner' | 'guest';

export interface Windows {
  readonly id: string;
  readonly role: WindowRole;
  readonly roleChanges: Listenable;
  /** False once the app behind the window has ended. The window can save nothing more then. */
  readonly isConnected: Listenable & { readonly value: boolean };
  /** Asks the owner to finish its writes and hand over its role; resolves when this window has it. */
  takeOver(): Promise<void>;
  /** `finish` is called before the role goes to another window, which waits for it, but not for ever. */
  beforeHandOver(finish: () => Promise<void>): Cancel;
  /** Sends a message to the owner or to a window by its id, and gives the answer. Fails without one. */
  send(to: string, message: unknown): Promise<unknown>;
  answer(handler: (message: unknown, from: string) => Promise<unknown>): Cancel;
  setTitle(title: string): void;
  close(): void;
  /**
   * Saves all and loads the page again, so that nothing is left of what it has shown or of what was typed. It waits for
   * the writes until `atLatest` resolves.
   */
  restart(atLatest: Promise<unknown>): Promise<void>;
}
