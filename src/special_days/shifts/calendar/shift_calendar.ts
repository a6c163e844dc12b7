import type { Services } from '../../../app_state/services.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { dateText } from '../../../calendar_core/days/date_texts.ts';
import { userManagerKey } from '../../../cloud/session/user_manager.ts';
import { ChosenDayState } from '../../../month_grid/small/chosen_day_state.ts';
import type { ShiftPlan } from '../plan/shift_plan.ts';
import type { ShiftCalendarOptions } from '../shift_pages.ts';
import { arrangeManagerKey } from '../store/arrange_manager.ts';

interface ShiftCalendarProps {
  readonly services: Services;
  /** The plan and the day at first. Later changes do not count. */
  readonly options: ShiftCalendarOptions;
}

/** State of the months of a shift plan. */
export class ShiftCalendarState extends ChosenDayState<ShiftCalendarProps> {
  private planId = this.props.options.planId;
  private choiceOf = this.userId;

  override start(): void {
    super.start();
    this.listen(this.props.services.get(arrangeManagerKey).revision, () => this.update());
    const users = this.props.services.find(userManagerKey);
    if (users) this.listen(users.sessionChangeCount, () => this.forgetChoiceOfOthers());
  }

  get plans(): readonly ShiftPlan[] {
    return this.props.services.get(arrangeManagerKey).plans;
  }

  /** The chosen plan. When there is none, or it is gone, the one on the calendar, else the newest. */
  get plan(): ShiftPlan | null {
    const { plans } = this;
    const { activePlan } = this.props.services.get(arrangeManagerKey);
    return plans.find(({ id }) => id === this.planId) ?? activePlan ?? plans[0] ?? null;
  }

  selectPlan(id: number): void {
    this.update(() => {
      this.planId = id;
    });
  }

  /** What a screen reader says of a day. */
  nameOf(plan: ShiftPlan, day: DateTime): string {
    const { name, adjusted } = plan.dayEntry(day);
    const date = dateText(day);
    const marks = [day.isSameDay(this.today) && '今天', adjusted && '自定义班次'].filter(Boolean);
    return [`${date} ${name}`, ...marks].join('，');
  }

  /** Forgets the chosen plan when another user signs in, who has other plans. */
  private forgetChoiceOfOthers(): void {
    const userId = this.userId;
    if (userId === this.choiceOf) return;
    this.choiceOf = userId;
    this.update(() => {
      this.planId = undefined;
    });
  }

  private get userId(): number | undefined {
    return this.props.services.find(userManagerKey)?.currentUser?.id;
  }

  protected override get firstDay(): DateTime {
    return this.props.options.day ?? this.today;
  }
}
