import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';

/** A device that has not gone on by then may be gone. */
const longestPause = 120_000;

/** What the devices of an account let each other know of what they have yet to send. */
export class Uploads {
  /** Of this device, once the request that leaves now has arrived. 0: it is as good as done. */
  own = 0;
  /** Of all others, as the service has said last. */
  readonly ofOthers = new ValueNotifier(0);
  private cancelEnd: Cancel | null = null;

  constructor(private readonly clock: Clock) {}

  noteAnswer({ others_unsent: unsent }: JsonObject): void {
    this.cancelEnd?.();
    this.ofOthers.value = parseInteger(unsent) ?? 0;
    if (this.ofOthers.value === 0) return;
    this.cancelEnd = this.clock.after(longestPause, () => {
      this.ofOthers.value = 0;
    });
  }
}
