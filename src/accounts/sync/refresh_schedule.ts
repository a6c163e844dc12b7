import type { Clock } from '../../base/time/clock.ts';

const minute = 60_000;

/** In milliseconds. */
interface Rhythm {
  readonly interval: number;
  /** Whoever looks away for a moment misses little. */
  readonly longAbsence: number;
  /** At least so long lies between two times. */
  readonly pause: number;
}

const ofServers: Rhythm = { interval: 15 * minute, longAbsence: 5 * minute, pause: minute };

/** When outside accounts are fetched by themselves. */
export class RefreshSchedule {
  private pulledAt = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly pull: () => Promise<unknown>,
    private readonly clock: Clock,
    private readonly rhythm = ofServers,
  ) {}

  start(): void {
    this.pullUnlessSince(this.rhythm.interval);
    // Timers stand still while the machine sleeps, so the clock decides.
    this.clock.after(minute, () => this.start());
  }

  back(away: number): void {
    if (away > this.rhythm.longAbsence) this.pullUnlessSince(this.rhythm.pause);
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
    this.pull().catch(error => console.error('[RefreshSchedule]', error));
  }
}
