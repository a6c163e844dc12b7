import { deviceKey, tickerKey } from '../../../app_state/device_services.ts';
import type { Services } from '../../../app_state/services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import { dateText } from '../../../calendar_core/days/date_texts.ts';
import { ChosenDay } from '../../../month_grid/small/chosen_day.ts';
import { ViewState } from '../../../ui_common/state/view_state.ts';
import type { ShiftPlan } from '../plan/shift_plan.ts';
import type { ShiftCalendarOptions } from '../shift_pages.ts';
import { arrangeManagerKey } from '../store/arrange_manager.ts';

interface ShiftCalendarProps {
  readonly services: Services;
  /** Only the first ones count. */
  readonly options: ShiftCalendarOptions;
}

/** The months of one shift plan. */
export class ShiftCalendarState extends ViewState<ShiftCalendarProps> {
  private readonly chosen = new ChosenDay(this.props.options.day ?? this.today);
  private planId = this.props.options.planId;

  override start(): void {
    const { services } = this.props;
    this.listen(services.get(arrangeManagerKey).revision, () => this.update());
    this.listen(services.get(appSettingsKey).settingsChanges, () => this.update());
    this.listen(services.get(tickerKey).days, () => this.update());
  }

  get today(): DateTime {
    return this.props.services.get(deviceKey).clock.today;
  }

  get weekStart(): number {
    return this.props.services.get(appSettingsKey).weekStart;
  }

  get plans(): readonly ShiftPlan[] {
    return this.props.services.get(arrangeManagerKey).plans;
  }

  /** The chosen one; when there is none, or it is gone, the one on the calendar or else the newest. */
  get plan(): ShiftPlan | null {
    const { plans } = this;
    const { activePlan } = this.props.services.get(arrangeManagerKey);
    return plans.find(({ id }) => id === this.planId) ?? activePlan ?? plans[0] ?? null;
  }

  get selectedDay(): DateTime {
    return this.chosen.day;
  }

  get monthIndex(): number {
    return this.chosen.monthIndex;
  }

  selectPlan(id: number): void {
    this.update(() => {
      this.planId = id;
    });
  }

  selectDay(day: DateTime): void {
    this.update(() => {
      this.chosen.day = day;
    });
  }

  showMonth(index: number): void {
    this.update(() => {
      this.chosen.monthIndex = index;
    });
  }

  /** What a screen reader says of a day. */
  nameOf(plan: ShiftPlan, day: DateTime): string {
    const { name, adjusted } = plan.dayEntry(day);
    const date = dateText(day);
    const marks = [day.isSameDay(this.today) && '今天', adjusted && '自定义班次'].filter(Boolean);
    return [`${date} ${name}`, ...marks].join('，');
  }
}
