import type { Sounds } from '../../app_state/sounds.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { ReminderSounds } from '../sounds/reminder_sounds.ts';

/** So long an alarm goes on when nobody is there. */
const longestRinging = 10 * 60_000;
/**
 * No tone is longer. Where a browser keeps silent until the user presses something, a tone that is over by then stays
 * silent.
 */
const longestTone = 6_000;

/** Sounds reminders in this window, one at a time. */
export class RingTone {
  private end: Cancel = () => {};

  constructor(
    private readonly chosen: Pick<ReminderSounds, 'readReminderSound'>,
    private readonly sounds: Sounds | null,
    private readonly clock: Clock,
  ) {}

  /** Fetches the tone, so that it is there when it is due, also without a network. */
  async prepare(): Promise<void> {
    try {
      const sound = await this.chosen.readReminderSound();
      if (sound !== null) await this.sounds?.prepare(sound);
    } catch (error) {
      console.error('[RingTone]', error);
    }
  }

  start({ loop }: { readonly loop: boolean }): void {
    this.stop();
    // The browser keeps this window silent, so the device has sounded the reminder. An alarm begins all the same: once
    // something was pressed, this window rings on by itself.
    if (!loop && this.sounds?.isMuted.value) return;
    let isOver = false;
    let silence: Cancel = () => {};
    const cancelEnd = this.clock.after(loop ? longestRinging : longestTone, () => this.stop());
    this.end = () => {
      isOver = true;
      cancelEnd();
      silence();
    };
    void this.chosen.readReminderSound().then(
      sound => {
        if (sound !== null && !isOver) silence = this.sounds?.play(sound, { loop }) ?? silence;
      },
      error => console.error('[RingTone]', error),
    );
  }

  stop(): void {
    this.end();
    this.end = () => {};
  }
}
