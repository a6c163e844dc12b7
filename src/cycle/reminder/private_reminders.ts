import type { PlannedReminder } from '../../platform/reminders.ts';
import type { RemindedItem } from '../../reminders/cloud/reminded_item.ts';
import type {
  ReminderContent,
  ReminderSource,
  SourceReminder,
} from '../../reminders/plan/reminder_source.ts';
import { cloudReminderId } from '../rules/reminder_plan.ts';
import type { CycleManager } from '../store/cycle_manager.ts';

type PrivateReminder = NonNullable<CycleManager['privateReminder']>;

const title = '个人日历提醒';
const body = '有一项个人记录值得留意，打开Corvel日历查看。';

/** The reminder before a period. Whoever sees or hears it, or reads a log, learns nothing. */
export class PrivateReminders implements ReminderSource<PrivateReminder> {
  readonly kind = 'personal';
  readonly itemType = 'cycle';

  constructor(
    private readonly cycles: Pick<CycleManager, 'privateReminder' | 'whenLoaded' | 'currentSettings'>,
  ) {}

  whenLoaded(): Promise<void> {
    return this.cycles.whenLoaded();
  }

  things(): readonly PrivateReminder[] {
    const { privateReminder } = this.cycles;
    return privateReminder ? [privateReminder] : [];
  }

  remindersOf({ id, time }: PrivateReminder): readonly SourceReminder[] {
    return [
      {
        id: `${this.kind}|${id}|`,
        time,
        reading: null,
        title,
        body,
        payload: id,
        isContinuous: false,
        item: this.itemOf(id),
      },
    ];
  }

  /** What a planned reminder says now. One for a day that is not expected any more has nothing to ring for. */
  contentNow(reminder: PlannedReminder): ReminderContent | null {
    return reminder.payload === this.cycles.privateReminder?.id ? reminder : null;
  }

  /**
   * What the service knows of the reminder. Without a rule it knows nothing: each device has a reminder of its own
   * then, and it would tell all of them.
   */
  private itemOf(id: string): RemindedItem | null {
    const { reminderRuleId, reminderTimezone: timezone } = this.cycles.currentSettings;
    if (reminderRuleId === '') return null;
    return {
      clientId: cloudReminderId(id),
      type: 'cycle',
      remoteId: '',
      description: body,
      timezone,
      version: '',
    };
  }
}
