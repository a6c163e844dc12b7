import type { Clock } from '../../base/time/clock.ts';

const minute = 60_000;

/** The times of a schedule, in milliseconds. */
interface Rhythm {
  readonly interval: number;
  /** After an absence of this length all is fetched. Whoever looks away for a moment misses little. */
  readonly longAbsence: number;
  /** The least time since the last round when somebody comes back. */
  readonly pause: number;
}

const ofServers: Rhythm = { interval: 15 * minute, longAbsence: 5 * minute, pause: minute };

/** Fetches outside accounts by itself. */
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

  /** Fetches at once: nobody knows how far the last round has come. */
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
