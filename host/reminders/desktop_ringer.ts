import type { RingAnswers, Ringer } from '../../device/reminders/host_reminders.ts';
import type {
  PlannedReminder,
  ReminderAbilities,
  ReminderPlan,
  WindowRinging,
} from '../../src/platform/reminders.ts';
import type { DesktopNotices } from './desktop_notices.ts';
import type { DesktopSounds } from './desktop_sounds.ts';

interface DesktopRingerNeeds {
  readonly notices: DesktopNotices;
  readonly sounds: DesktopSounds;
  /** One that shows the user's data. */
  hasWindow(): boolean;
  /** Null where this start opens no windows. */
  readonly openWindow: (() => void) | null;
}

/** So long a window may take to come. */
const openingTime = 5_000;

/** Rings on the desktop with a notice and the tone, apart from what an open window does by itself. */
export class DesktopRinger implements Ringer {
  private taken: WindowRinging = { notices: false, sounds: true };
  /** What rings on, with its sound: the window may lose its voice when it is loaded again. */
  private readonly alarms = new Map<string, string | null>();
  private openedAt = 0;

  constructor(private readonly needs: DesktopRingerNeeds) {}

  get isWindowHeard(): boolean {
    return this.needs.hasWindow() && this.taken.sounds;
  }

  ring(reminder: PlannedReminder, { sound, isAlarm }: ReminderPlan, answers: RingAnswers): void {
    const { notices, sounds } = this.needs;
    const isShownByWindow = this.needs.hasWindow();
    if (!isShownByWindow || !this.taken.notices) {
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
    }
    if (reminder.isContinuous) this.alarms.set(reminder.id, sound);
    if (this.isWindowHeard) return;
    sounds.play(reminder.id, sound, reminder.isContinuous);
    if (isAlarm && reminder.isContinuous) this.openWindow();
  }

  leaveToWindow(taken: WindowRinging): void {
    this.taken = taken;
    if (taken.sounds) return;
    for (const [id, sound] of this.alarms) this.needs.sounds.play(id, sound, true);
  }

  silence(id: string): void {
    this.alarms.delete(id);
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
