import type { Listenable } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';

/**
 * What one screen or control remembers and what the user can do there. It outlives being seen: a page whose tab is left
 * is hidden until the user comes back, and listens to nothing meanwhile.
 */
export abstract class ViewState<Props = unknown> {
  /** Its page, dialog or control was closed for good. A hidden one is not gone. */
  isGone = false;
  private redraw: (() => void) | null = null;
  /** What is drawn may no longer be true. */
  private isOutdated = false;
  private readonly ends = new Set<Cancel>();

  constructor(public props: Props) {}

  /** Runs each time it comes into sight: listen here, and read again what may have changed meanwhile. */
  start(): void {}

  /** Runs each time it goes out of sight. What `listen`, `own` and `after` began ends by itself. */
  stop(): void {}

  /** Runs when it is closed for good while it is out of sight. In sight, `stop` finds `isGone` set. */
  closedUnseen(): void {}

  /** Called with the earlier props when the parent hands in others; before `start`, if that was while it was hidden. */
  propsChanged(_previous: Props): void {}

  /** Runs a change and draws it: at once, or when it comes into sight again. */
  protected update(change?: () => void): void {
    change?.();
    if (this.redraw) this.redraw();
    else this.isOutdated = true;
  }

  protected listen(source: Listenable, call: () => void): void {
    this.own(source.listen(call));
  }

  /** Called when it goes out of sight. */
  protected own(end: Cancel): void {
    if (this.redraw) this.ends.add(end);
    else end();
  }

  /** For what must not stay half done, such as the end of a move: called at once when it goes out of sight before. */
  protected after(clock: Clock, milliseconds: number, call: () => void): Cancel {
    const run = () => {
      cancel();
      call();
    };
    const cancelTimer = clock.after(milliseconds, run);
    const cancel = () => {
      cancelTimer();
      this.ends.delete(run);
    };
    this.own(run);
    return cancel;
  }

  close(): void {
    this.isGone = true;
    if (!this.redraw) this.closedUnseen();
  }

  /** It has come into sight. The call returned says that it goes out of sight. */
  attach(redraw: () => void): Cancel {
    this.redraw = redraw;
    if (this.isOutdated) redraw();
    this.start();
    return () => {
      this.redraw = null;
      this.isOutdated = true;
      this.stop();
      for (const end of this.ends) end();
      this.ends.clear();
    };
  }
}
