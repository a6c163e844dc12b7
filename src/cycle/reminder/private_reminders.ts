import type { PlannedReminder } from '../../platform/reminders.ts';
import type { ReminderContent, ReminderSource } from '../../reminders/plan/reminder_source.ts';
import type { CycleManager } from '../store/cycle_manager.ts';

type PrivateReminder = NonNullable<CycleManager['privateReminder']>;

/** The reminder before a period. Whoever sees or hears it, or reads a log, learns nothing. */
export class PrivateReminders implements ReminderSource<PrivateReminder> {
  readonly kind = 'personal';

  constructor(private readonly cycles: Pick<CycleManager, 'privateReminder' | 'whenLoaded'>) {}

  whenLoaded(): Promise<void> {
    return this.cycles.whenLoaded();
  }

  things(): readonly PrivateReminder[] {
    const { privateReminder } = this.cycles;
    return privateReminder ? [privateReminder] : [];
  }

  remindersOf({ id, time }: PrivateReminder): readonly PlannedReminder[] {
    return [
      {
        id: `${this.kind}|${id}|`,
        time,
        reading: null,
        title: '个人日历提醒',
        body: '有一项个人记录值得留意，打开Corvel日历查看。',
        payload: id,
        isContinuous: false,
      },
    ];
  }

  /** One for a day that is not expected any more has nothing to ring for. */
  contentNow(reminder: PlannedReminder): ReminderContent | null {
    return reminder.payload === this.cycles.privateReminder?.id ? reminder : null;
  }
}
