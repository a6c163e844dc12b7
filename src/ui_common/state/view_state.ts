import type { Listenable } from '../../base/change/change_notifier.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';

/**
 * What one screen or control remembers and what the user can do there. It outlives being seen: a page whose tab is left
 * is hidden until the user comes back, and listens to nothing meanwhile.
 */
export abstract class ViewState<Props = unknown> {
  /** Whether the page, dialog or control was closed for good. A hidden one is not gone. */
  isGone = false;
  private redraw: (() => void) | null = null;
  /** Whether the state may have changed since it was drawn. */
  private isOutdated = false;
  private readonly ends = new Set<Cancel>();

  constructor(public props: Props) {}

  /** Runs each time the view comes into sight: listen here, and read again what may have changed meanwhile. */
  start(): void {}

  /** Runs each time the view goes out of sight. What `listen`, `own` and `after` began ends by itself. */
  stop(): void {}

  /** Runs when the view is closed for good while it is out of sight. In sight, `stop` finds `isGone` set. */
  closedUnseen(): void {}

  /** Called with the earlier props when the parent hands in others; before `start`, if the view was hidden then. */
  propsChanged(_previous: Props): void {}

  /** Runs a change and draws it: at once, or when the view comes into sight again. */
  protected update(change?: () => void): void {
    change?.();
    if (this.redraw) this.redraw();
    else this.isOutdated = true;
  }

  protected listen(source: Listenable, call: () => void): void {
    this.own(source.listen(call));
  }

  /** Ends something when the view goes out of sight. */
  protected own(end: Cancel): void {
    if (this.redraw) this.ends.add(end);
    else end();
  }

  /**
   * Calls something later that must not stay undone, such as the end of a move. If the view goes out of sight before,
   * it is called at once.
   */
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

  /** Called when the view has come into sight. The result is called when it goes out of sight. */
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
