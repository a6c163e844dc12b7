import { DateTime } from './date_time.ts';
import { deviceTimeZone } from './device_zone.ts';

/** Cancels what it was returned for. Calling it again does nothing. */
export type Cancel = () => void;

/** The source of the time. Whatever looks at the time or waits gets one handed in. */
export interface Clock {
  /** Milliseconds since 1970 in UTC. */
  readonly instant: number;
  /** What the device's clock shows now, a wall reading. */
  readonly now: DateTime;
  /** Midnight of the current day, a wall reading. */
  readonly today: DateTime;
  /** Calls once after so many milliseconds. */
  after(milliseconds: number, call: () => void): Cancel;
}

export abstract class BaseClock implements Clock {
  abstract readonly instant: number;
  abstract after(milliseconds: number, call: () => void): Cancel;

  get now(): DateTime {
    return DateTime.inZone(this.instant, deviceTimeZone()).asWall();
  }

  get today(): DateTime {
    return this.now.date;
  }
}

/** A timer can wait 24 days; one that is longer would run at once. */
const longestTimer = 2 ** 31 - 1;

export class SystemClock extends BaseClock {
  get instant(): number {
    return Date.now();
  }

  after(milliseconds: number, call: () => void): Cancel {
    if (milliseconds > longestTimer) {
      let cancel = this.after(longestTimer, () => {
        cancel = this.after(milliseconds - longestTimer, call);
      });
      return () => cancel();
    }
    const timer = setTimeout(call, milliseconds);
    return () => clearTimeout(timer);
  }
}
