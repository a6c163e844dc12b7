import { ChangeNotifier, type Listenable } from '../../base/change/change_notifier.ts';
import type { Cancel } from '../../base/time/clock.ts';

/**
 * What one screen or control remembers and what the user can do there. `start` runs when it appears and `stop`
 * when it goes; what it listens to ends by itself.
 */
export abstract class ViewState<Props = unknown> {
  private readonly changes = new ChangeNotifier();
  private readonly ended: Cancel[] = [];
  private running = false;

  constructor(public props: Props) {}

  get isShown(): boolean {
    return this.running;
  }

  start(): void {}

  stop(): void {}

  /** Called with the earlier props when the parent hands in others. */
  propsChanged(_previous: Props): void {}

  /** Runs a change and draws it. Does nothing more once the view is gone. */
  protected update(change?: () => void): void {
    change?.();
    this.changes.notify();
  }

  protected listen(source: Listenable, call: () => void): void {
    this.own(source.listen(call));
  }

  /** Ends with the view. */
  protected own(cancel: Cancel): void {
    this.ended.push(cancel);
  }

  attach(redraw: () => void): Cancel {
    const cancel = this.changes.listen(redraw);
    this.running = true;
    this.start();
    return () => {
      this.running = false;
      this.stop();
      for (const end of this.ended.splice(0)) end();
      cancel();
    };
  }
}
