import { ChangeNotifier, type ValueNotifier } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';
import type { WindowRole, Windows } from '../windows.ts';
import type { HostCalls } from './host_calls.ts';

/** What the page itself can do about its window. */
export interface WindowFrame {
  setTitle(title: string): void;
  close(): void;
  /** Loads its page again. */
  reload(): void;
  /** Tells when the user has given the window another size, in which the next one is to open. */
  listenForSize(changed: (width: number, height: number) => void): void;
  /**
   * Tells when the cookies of the page have changed. The host keeps them, since the next start has another address, for
   * which the browser has none.
   */
  listenForCookies(changed: (cookies: string) => void): void;
}

type Answer = (message: unknown, from: string) => Promise<unknown>;

export class RemoteWindows implements Windows {
  readonly id = crypto.randomUUID();
  readonly roleChanges = new ChangeNotifier();
  private currentRole: WindowRole = 'guest';
  private readonly finishers = new Set<() => Promise<void>>();
  private handler: Answer | null = null;

  constructor(
    private readonly host: HostCalls,
    private readonly frame: WindowFrame,
    readonly isConnected: ValueNotifier<boolean>,
  ) {
    const log = (error: unknown) => console.error('[RemoteWindows]', error);
    frame.listenForSize((width, height) => void host.rememberSize(width, height).catch(log));
    frame.listenForCookies(cookies => void host.rememberCookies(cookies).catch(log));
  }

  get role(): WindowRole {
    return this.currentRole;
  }

  takeOver(): Promise<void> {
    return this.host.takeOver();
  }

  beforeHandOver(finish: () => Promise<void>): Cancel {
    this.finishers.add(finish);
    return () => this.finishers.delete(finish);
  }

  send(to: string, message: unknown): Promise<unknown> {
    return this.host.sendToWindow(to, message);
  }

  answer(handler: Answer): Cancel {
    this.handler = handler;
    return () => {
      if (this.handler === handler) this.handler = null;
    };
  }

  setTitle(title: string): void {
    this.frame.setTitle(title);
  }

  close(): void {
    this.frame.close();
  }

  changeRole(role: WindowRole): void {
    if (role === this.currentRole) return;
    this.currentRole = role;
    this.roleChanges.notify();
  }

  async restart(atLatest: Promise<unknown>): Promise<void> {
    await Promise.race([this.finishWrites(), atLatest]);
    this.startAnew();
    // Never returns: the page ends here, so the caller must not go on.
    await new Promise(() => {});
  }

  startAnew(): void {
    // As a guest the page neither asks the user before it closes nor draws the data once more. All is saved by now.
    this.currentRole = 'guest';
    this.frame.reload();
  }

  /** Waits for everybody to finish. One that fails does not keep the others from it. */
  async finishWrites(): Promise<void> {
    const outcomes = await Promise.allSettled([...this.finishers].map(finish => finish()));
    for (const outcome of outcomes) {
      if (outcome.status === 'rejected') console.error('[RemoteWindows]', outcome.reason);
    }
  }

  async answerMessage(message: unknown, from: string): Promise<unknown> {
    if (!this.handler) throw new Error('The window does not answer');
    return this.handler(message, from);
  }
}
