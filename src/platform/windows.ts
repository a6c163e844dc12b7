import type { Listenable } from '../base/change/change_notifier.ts';
import type { Cancel } from '../base/time/clock.ts';

const goOnParameter = 'here';

/** For a window that the user has just opened to go on with the app: another one that has it makes room. */
export function addressToGoOn(app: string): string {
  const address = new URL(app);
  address.searchParams.set(goOnParameter, '');
  return address.href;
}

/** Gives the address without it as well: loaded again, the window has no such wish any more. */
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
  /** False once the app has ended behind the window, which then can save nothing more. */
  readonly isConnected: Listenable & { readonly value: boolean };
  /** Asks the owner to finish its writes and hand the role over; resolves when this window has it. */
  takeOver(): Promise<void>;
  /** Called before the role goes to another window; the role waits for the promise, within reason. */
  beforeHandOver(finish: () => Promise<void>): Cancel;
  /** Sends to the owner or to a window by its id, and gives its answer; fails when there is none. */
  send(to: string, message: unknown): Promise<unknown>;
  answer(handler: (message: unknown, from: string) => Promise<unknown>): Cancel;
  setTitle(title: string): void;
  close(): void;
  /** Saves all and loads the page again: nothing is left of what it has shown, or was typed into it. */
  restart(atLatest: Promise<unknown>): Promise<void>;
}
