import type { RingAnswers, Ringer } from '../../device/reminders/host_reminders.ts';
import type { PlannedReminder, ReminderAbilities, ReminderPlan } from '../../src/platform/reminders.ts';
import type { DesktopNotices } from './desktop_notices.ts';
import type { DesktopSounds } from './desktop_sounds.ts';

interface DesktopRingerNeeds {
  readonly notices: DesktopNotices;
  readonly sounds: DesktopSounds;
  /** One that shows the user's data, and rings by itself. */
  hasWindow(): boolean;
  /** Null where this start opens no windows. */
  readonly openWindow: (() => void) | null;
}

/** So long a window may take to come. */
const openingTime = 5_000;

/** Rings on the desktop: with a notice, and without a window also with the tone. */
export class DesktopRinger implements Ringer {
  private hasWindowNotices = false;
  private openedAt = 0;

  constructor(private readonly needs: DesktopRingerNeeds) {}

  ring(reminder: PlannedReminder, { sound, isAlarm }: ReminderPlan, answers: RingAnswers): void {
    const { notices, sounds } = this.needs;
    const isShownByWindow = this.needs.hasWindow();
    if (isShownByWindow && this.hasWindowNotices) return;
    notices.show(reminder, {
      ...answers,
      seen: () => {
        if (!isShownByWindow) answers.seen();
      },
      open: () => {
        answers.open();
        this.openWindow();
      },
    });
    if (isShownByWindow) return;
    sounds.play(reminder.id, sound, reminder.isContinuous);
    if (isAlarm && reminder.isContinuous) this.openWindow();
  }

  leaveNotices(toWindow: boolean): void {
    this.hasWindowNotices = toWindow;
  }

  silence(id: string): void {
    this.needs.notices.hide(id);
    this.needs.sounds.stop(id);
  }

  /** One for all that is due together. */
  private openWindow(): void {
    if (this.needs.hasWindow() || Date.now() - this.openedAt < openingTime) return;
    this.openedAt = Date.now();
    this.needs.openWindow?.();
  }

  async abilities(): Promise<ReminderAbilities> {
    return { notices: this.needs.notices.isAvailable(), alarms: this.needs.openWindow !== null };
  }
}
