import { ServiceKey } from '../../app_state/services.ts';
import type { Clock } from '../../base/time/clock.ts';

const vibrationLength = 20;
const shortestGap = 100;

/**
 * The light vibration under a finger. `FeedbackHost` gives it for every button, row and menu entry; call it only
 * for what is not a tap, such as picking something up to move it.
 */
export class TapFeedback {
  private lastVibration = Number.NEGATIVE_INFINITY;

  constructor(
    private readonly clock: Clock,
    private readonly isEnabled: () => boolean,
    private readonly vibrate: (milliseconds: number) => void,
  ) {}

  hapticTap(): void {
    const now = this.clock.instant;
    if (!this.isEnabled() || Math.abs(now - this.lastVibration) < shortestGap) return;
    this.lastVibration = now;
    this.vibrate(vibrationLength);
  }
}

export const tapFeedbackKey = new ServiceKey<TapFeedback>('tapFeedback');
