/*
 * Supplies one test reminder to the planner as a source like any other. begin only records a trial
 * ten seconds ahead; it rings once a plan made afterwards has asked things and remindersOf for it.
 * The time of the trial is part of the reminder's id, by which contentNow tells the newest trial
 * from earlier ones.
 */
import { ServiceKey } from '../../app_state/services.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { microsPerSecond } from '../../base/time/duration.ts';
import type { PlannedReminder } from '../../platform/reminders.ts';
import { occasionId, type ReminderContent, type ReminderSource } from '../plan/reminder_source.ts';

export const soundTestKey = new ServiceKey<SoundTest>('soundTest');

export const soundTestId = 'cv_sound_test';
const delay = 10 * microsPerSecond;

interface Trial {
  readonly time: DateTime;
}

/** A reminder by which the user hears the chosen sound; it goes the way of all others. */
export class SoundTest implements ReminderSource<Trial> {
  readonly kind = 'sound_test';
  private trial: Trial | null = null;

  constructor(private readonly clock: Clock) {}

  /** Lets the reminder ring soon after the next plan. */
  begin(): void {
    // Replaces an earlier trial. A reminder already planned for that one keeps its old id, so
    // contentNow gives null for it.
    this.trial = { time: this.clock.now.add(delay) };
  }

  /**
   * The trial is held in memory only, so there is nothing to wait for.
   */
  async whenLoaded(): Promise<void> {}

  things(): readonly Trial[] {
    return this.trial ? [this.trial] : [];
  }

  remindersOf({ time }: Trial): readonly PlannedReminder[] {
    return [
      {
        id: occasionId(this.kind, soundTestId, time),
        time: time.instant,
        reading: null,
        title: '提醒声音测试',
        body: '这是你的提醒铃声。',
        payload: soundTestId,
        isContinuous: false,
      },
    ];
  }

  contentNow(reminder: PlannedReminder): ReminderContent | null {
    const isNewest = this.trial && reminder.id === occasionId(this.kind, soundTestId, this.trial.time);
    return isNewest ? reminder : null;
  }
}
