import { ValueNotifier } from '../../src/base/change/change_notifier.ts';
import {
  ownCalendarMark,
  type ReminderAbilities,
  type ReminderPlan,
  type Reminders,
  type ToldReminder,
  type WindowRinging,
} from '../../src/platform/reminders.ts';

/** What rings while the user looks at examples: their reminders, and all that the user's own calendar has planned. */
export class RemindersWithDemo implements Reminders {
  readonly capacity: number;
  readonly told = new ValueNotifier<readonly ToldReminder[]>([]);

  constructor(
    private readonly demo: Reminders,
    private readonly own: Reminders,
  ) {
    this.capacity = demo.capacity;
    for (const { told } of [demo, own]) told.listen(() => this.follow());
    this.follow();
  }

  readPlan(): Promise<ReminderPlan | null> {
    return this.demo.readPlan();
  }

  /**
   * Takes the plan of the examples. The window also names the user's own reminders that it was told of, but their
   * calendar has its plan.
   */
  replacePlan(plan: ReminderPlan): Promise<void> {
    return this.demo.replacePlan({ ...plan, reminders: plan.reminders.filter(({ id }) => !isOwn(id)) });
  }

  snooze(id: string): Promise<void> {
    return isOwn(id) ? this.own.snooze(idThere(id)) : this.demo.snooze(id);
  }

  async settle(ids: readonly string[]): Promise<void> {
    const own = ids.filter(isOwn).map(idThere);
    const others = ids.filter(id => !isOwn(id));
    if (own.length > 0) await this.own.settle(own);
    if (others.length > 0) await this.demo.settle(others);
  }

  findKnown(ids: readonly string[]): Promise<readonly string[]> {
    return this.demo.findKnown(ids);
  }

  /** Only the user's own reminders ring on the desktop. */
  takeRinging(taken: WindowRinging): Promise<void> {
    return this.own.takeRinging(taken);
  }

  abilities(): Promise<ReminderAbilities> {
    return this.own.abilities();
  }

  private follow(): void {
    const own = this.own.told.value.map(one => ({
      ...one,
      reminder: { ...one.reminder, id: ownCalendarMark + one.reminder.id },
    }));
    this.told.value = [...own, ...this.demo.told.value];
  }
}

function isOwn(id: string): boolean {
  return id.startsWith(ownCalendarMark);
}

function idThere(id: string): string {
  return id.slice(ownCalendarMark.length);
}
