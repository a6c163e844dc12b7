import { Debouncer } from '../../../base/async/debouncer.ts';
import type { Clock } from '../../../base/time/clock.ts';

/**
 * How long a refresh waits, in milliseconds: often more changes follow, and whoever makes them shall not wait for as
 * many refreshes.
 */
const shortPause = 50;
const longPause = 800;

/**
 * Says when an open widget is worked out anew. That is always done as a whole, so that the next refresh makes up for
 * one that failed.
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

  /** Refreshes after the last of many changes, such as todos that are ticked one by one. */
  scheduleWidgetRefresh(): void {
    if (this.isHeld) this.isMissed = true;
    else this.soon.schedule();
  }

  /** Refreshes almost at once, which also covers what was scheduled. */
  refreshWidgetsNow(): void {
    if (this.isHeld) this.isMissed = true;
    else if (!this.now.isWaiting) this.now.schedule();
  }

  /** Holds back all refreshes while the user's data are being moved. A single one makes up for them afterwards. */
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
