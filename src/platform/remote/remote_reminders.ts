/*
 * Carries the reminder calls of a window over to the host: each method sends its arguments on and
 * hands back the host's promise, so a failure there rejects for the caller here. Nothing is kept
 * or repeated in between.
 */
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type {
  ReminderAbilities,
  ReminderPlan,
  Reminders,
  ToldReminder,
  WindowRinging,
} from '../reminders.ts';
import type { HostCalls } from './host_calls.ts';

export class RemoteReminders implements Reminders {
  /**
   * No method here changes this or the value of `told`; both keep their starting values until code
   * outside the class sets them.
   */
  capacity = 0;
  readonly told = new ValueNotifier<readonly ToldReminder[]>([]);

  constructor(private readonly host: HostCalls) {}

  readPlan(): Promise<ReminderPlan | null> {
    return this.host.readReminderPlan();
  }

  replacePlan(plan: ReminderPlan): Promise<void> {
    return this.host.replaceReminderPlan(plan);
  }

  snooze(id: string): Promise<void> {
    return this.host.snoozeReminder(id);
  }

  settle(ids: readonly string[]): Promise<void> {
    return this.host.settleReminders(ids);
  }

  findKnown(ids: readonly string[]): Promise<readonly string[]> {
    return this.host.findKnownReminders(ids);
  }

  takeRinging(taken: WindowRinging): Promise<void> {
    return this.host.takeRinging(taken);
  }

  abilities(): Promise<ReminderAbilities> {
    return this.host.findReminderAbilities();
  }
}
