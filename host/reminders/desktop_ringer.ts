import type { NoticeText, RingAnswers, Ringer } from '../../device/reminders/host_reminders.ts';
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
  /** Whether a window shows the user's data. */
  hasWindow(): boolean;
  /** Whether a window is about to open, which tells what was missed. */
  isWindowComing(): boolean;
  /** Opens a window. Null where this start opens none. */
  readonly openWindow: (() => void) | null;
}

/** Milliseconds that a window may take to come. */
const openingTime = 5_000;

const missedId = 'missed';

/** Rings on the desktop with a notice and the tone, apart from what an open window does by itself. */
export class DesktopRinger implements Ringer {
  private taken: WindowRinging = { notices: false, sounds: true };
  /** Reminders that ring on, with their sound: the window may lose its voice when it is loaded again. */
  private readonly alarms = new Map<string, string | null>();
  /** Reminders that the notice of missed ones names. */
  private missed: readonly string[] = [];
  private openedAt = 0;

  constructor(private readonly needs: DesktopRingerNeeds) {}

  private get isShownByWindow(): boolean {
    return this.needs.hasWindow() && this.taken.notices;
  }

  get isWindowHeard(): boolean {
    return this.needs.hasWindow() && this.taken.sounds;
  }

  ring(reminder: PlannedReminder, { sound, isAlarm }: ReminderPlan, answers: RingAnswers): void {
    const { notices, sounds } = this.needs;
    if (!this.isShownByWindow) {
      notices.show(reminder, {
        ...answers,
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

  tellMissed(ids: readonly string[], notice: NoticeText): void {
    if (this.isShownByWindow || this.needs.isWindowComing()) return;
    this.missed = ids;
    const nothing = () => {};
    const answers = { stop: nothing, snooze: nothing, open: () => this.openWindow() };
    this.needs.notices.show({ ...notice, id: missedId, isContinuous: false }, answers);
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
    if (this.missed.includes(id)) this.needs.notices.hide(missedId);
  }

  /** Opens one window for all that is due together. */
  private openWindow(): void {
    if (this.needs.hasWindow() || Date.now() - this.openedAt < openingTime) return;
    this.openedAt = Date.now();
    this.needs.openWindow?.();
  }

  async abilities(): Promise<ReminderAbilities> {
    return { notices: this.needs.notices.isAvailable(), alarms: this.needs.openWindow !== null };
  }
}
