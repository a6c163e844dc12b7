import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { parseInteger } from '../../base/text/stored_values.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';

/** After this time what others have to send is forgotten: a device that has not gone on by then may be gone. */
const longestPause = 120_000;

/** How much the devices of an account have yet to send, as far as they let each other know. */
export class Uploads {
  /** How much this device has left once the request that leaves now has arrived. 0: it is as good as done. */
  own = 0;
  /** How much all other devices have left, as the service has said last. */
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
