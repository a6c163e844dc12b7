import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { Tray, TrayAbilities, TrayPlace } from '../tray.ts';
import type { HostCalls } from './host_calls.ts';

/** How long a press waits for the window to start, in milliseconds. A window with many items is ready by then. */
const startTime = 10_000;

type Listener = (place: TrayPlace | null) => void;

export class RemoteTray implements Tray {
  private listener: Listener | null = null;
  private waiting: { readonly place: TrayPlace | null } | null = null;
  private answer: (() => Promise<boolean>) | null = null;

  constructor(
    private readonly host: HostCalls,
    private readonly clock: Pick<Clock, 'after'>,
  ) {}

  abilities(): Promise<TrayAbilities> {
    return this.host.findTrayAbilities();
  }

  listen(pressed: Listener): Cancel {
    this.listener = pressed;
    if (this.waiting) pressed(this.waiting.place);
    this.waiting = null;
    return () => {
      if (this.listener === pressed) this.listener = null;
    };
  }

  startAtLogIn(isWanted: boolean): Promise<void> {
    return this.host.startAtLogIn(isWanted);
  }

  answerQuit(mayQuit: () => Promise<boolean>): void {
    this.answer = mayQuit;
  }

  press(place: TrayPlace | null): void {
    if (this.listener) {
      this.listener(place);
      return;
    }
    const waiting = { place };
    this.waiting = waiting;
    // A press is dropped when the window takes longer, for example because its user has to accept the terms first.
    this.clock.after(startTime, () => {
      if (this.waiting === waiting) this.waiting = null;
    });
  }

  async mayQuit(): Promise<boolean> {
    return (await this.answer?.()) ?? true;
  }
}
