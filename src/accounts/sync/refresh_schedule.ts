import type { Clock } from '../../base/time/clock.ts';
import type { AccountSync } from './account_sync.ts';

const minute = 60_000;
const interval = 15 * minute;
/** Whoever looks away for a moment misses little. */
const longAbsence = 5 * minute;

/** When outside accounts are fetched by themselves. */
export class RefreshSchedule {
  private pulledAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly sync: Pick<AccountSync, 'pullOtherAccounts'>,
    private readonly clock: Clock,
  ) {}

  start(): void {
    this.pullUnlessSince(interval);
    // Timers stand still while the machine sleeps, so the clock decides.
    this.clock.after(minute, () => this.start());
  }

  back(away: number): void {
    if (away > longAbsence) this.pullUnlessSince(minute);
  }

  /** Nobody knows how far the last time has come. */
  goOn(): void {
    this.pullUnlessSince(0);
  }

  private pullUnlessSince(milliseconds: number): void {
    const { instant } = this.clock;
    // Somebody may have set the clock back.
    if (Math.abs(instant - this.pulledAt) < milliseconds) return;
    this.pulledAt = instant;
    this.sync.pullOtherAccounts().catch(error => console.error('[RefreshSchedule]', error));
  }
}
