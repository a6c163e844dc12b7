import type { Session } from '../accounts/sessions.ts';
import { minute, type ServiceClock } from '../service_clock.ts';

interface Upload {
  readonly unsent: number;
  readonly end: number;
}

/** A device that says nothing for so long may be gone. */
const longestPause = 2 * minute;

/** How much each device of a user has yet to send: the others see by it why they do not have everything. */
export class Uploads {
  private readonly ofUsers = new Map<number, Map<string, Upload>>();

  constructor(private readonly clock: ServiceClock) {}

  note({ userId, id }: Session, unsent: number): void {
    const uploads = this.ofUsers.get(userId) ?? new Map<string, Upload>();
    if (unsent > 0) uploads.set(id, { unsent, end: this.clock.instant + longestPause });
    else uploads.delete(id);
    if (uploads.size > 0) this.ofUsers.set(userId, uploads);
    else this.ofUsers.delete(userId);
  }

  ofOthers({ userId, id }: Session): number {
    const now = this.clock.instant;
    const others = [...(this.ofUsers.get(userId) ?? [])].filter(
      ([other, { end }]) => other !== id && end > now,
    );
    return others.reduce((sum, [, { unsent }]) => sum + unsent, 0);
  }
}
