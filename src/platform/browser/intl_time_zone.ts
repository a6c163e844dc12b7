import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { TimeZonePort } from '../time_zone.ts';

const minute = 60_000;

/**
 * The zone of the device, as the date formats of the language have it. No event tells when it changes, so this looks
 * now and then.
 */
export class IntlTimeZone implements TimeZonePort {
  readonly changes = new ChangeNotifier();
  private name = deviceZoneName();

  constructor(private readonly clock: Clock) {
    this.lookLater();
  }

  async currentName(): Promise<string> {
    return deviceZoneName();
  }

  async availableNames(): Promise<readonly string[]> {
    return Intl.supportedValuesOf('timeZone');
  }

  private lookLater(): void {
    this.clock.after(minute, () => {
      const name = deviceZoneName();
      if (name !== this.name) {
        this.name = name;
        this.changes.notify();
      }
      this.lookLater();
    });
  }
}

/** Older browsers do not have `Temporal`. */
declare const Temporal: { readonly Now: { timeZoneId(): string } } | undefined;

/** Asks `Temporal` first, since the first date format that a page creates costs 20 ms of its start. */
function deviceZoneName(): string {
  if (typeof Temporal !== 'undefined') return Temporal.Now.timeZoneId();
  return new Intl.DateTimeFormat().resolvedOptions().timeZone;
}
