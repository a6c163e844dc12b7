import { Debouncer } from '../../../base/async/debouncer.ts';
import type { Clock } from '../../../base/time/clock.ts';

/** More changes often follow: whoever made them does not wait for as many refreshes. */
const shortPause = 50;
const longPause = 800;

/**
 * When an open widget is worked out anew. That is done as a whole, so that the next refresh makes up for one that failed,
 * whatever it is about.
 */
export class WidgetRefresh {
  private isHeld = false;
  private isMissed = false;
  private readonly now: Debouncer;
  private readonly soon: Debouncer;

  constructor(
    clock: Clock,
    private readonly refresh: () => void,
  ) {
    this.now = new Debouncer(clock, shortPause, () => this.run());
    this.soon = new Debouncer(clock, longPause, () => this.run());
  }

  /** After the last of many changes, such as todos that are ticked one by one. */
  scheduleWidgetRefresh(): void {
    if (this.isHeld) this.isMissed = true;
    else this.soon.schedule();
  }

  /** Takes in what was scheduled. */
  refreshWidgetsNow(): void {
    if (this.isHeld) this.isMissed = true;
    else if (!this.now.isWaiting) this.now.schedule();
  }

  /** While the data are on the move, nothing is read. One refresh makes up for all that was missed. */
  setWidgetRefreshDeferred(isHeld: boolean): void {
    this.isMissed ||= this.now.isWaiting || this.soon.isWaiting;
    this.cancel();
    this.isHeld = isHeld;
    if (isHeld || !this.isMissed) return;
    this.isMissed = false;
    this.refreshWidgetsNow();
  }

  cancel(): void {
    this.now.cancel();
    this.soon.cancel();
  }

  private run(): void {
    this.cancel();
    this.refresh();
  }
}
