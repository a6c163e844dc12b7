import type { Listenable } from '../base/change/change_notifier.ts';
import type { Cancel } from '../base/time/clock.ts';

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
}
