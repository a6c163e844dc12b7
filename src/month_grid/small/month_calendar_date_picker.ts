import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dayLabelsKey } from '../../calendar_core/festivals/day_labels.ts';
import { formatCalendarDateLabel, type PickedDate, toPickedDate } from '../../calendar_core/lunar/picked_date.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { dayInMonth, firstOfMonthSince1900, monthIndexSince1900 } from '../month_geometry.ts';

/** Solar dates, lunar ones, or either with a switch. */
export type PickerDateType = 'solar' | 'lunar' | 'all';

export interface DatePickerOptions {
  /** In year 0, a date without a year: it opens in the current one. */
  readonly initialDate: DateTime;
  readonly dateType?: PickerDateType | undefined;
  readonly startInLunar?: boolean | undefined;
}

interface MonthCalendarDatePickerInput extends DatePickerOptions {
  readonly services: Services;
}

/** Which day is about to be picked, and the month that is looked at meanwhile. */
export class MonthCalendarDatePickerState extends ViewState<MonthCalendarDatePickerInput> {
  readonly settings = this.props.services.get(appSettingsKey);
  readonly labels = this.props.services.get(dayLabelsKey);
  isLunar = this.props.dateType === 'lunar' || this.props.startInLunar === true;
  selectedDay: DateTime;
  monthIndex: number;
  private readonly clock = this.props.services.get(deviceKey).clock;

  constructor(props: MonthCalendarDatePickerInput) {
    super(props);
    const { year, month, day } = props.initialDate;
    this.selectedDay = dayInMonth({ year: year < 1 ? this.today.year : year, month }, day);
    this.monthIndex = monthIndexSince1900(this.selectedDay);
  }

  override start(): void {
    this.listen(this.props.services.get(tickerKey).days, () => this.update());
  }

  get today(): DateTime {
    return this.clock.today;
  }

  get month(): DateTime {
    return firstOfMonthSince1900(this.monthIndex);
  }

  get isTodayShown(): boolean {
    return this.selectedDay.isSameDay(this.today) && this.monthIndex === monthIndexSince1900(this.today);
  }

  get pickedDate(): PickedDate {
    return toPickedDate(this.selectedDay, this.isLunar);
  }

  /** Names the year only where it is not that of the month in sight. */
  get shortLabel(): string {
    const picked = this.pickedDate;
    return `已选：${formatCalendarDateLabel(picked, { prefix: false, year: picked.year !== this.month.year })}`;
  }

  get fullLabel(): string {
    const picked = this.pickedDate;
    return `已选：${picked.isLunar ? '农历' : '公历'}${formatCalendarDateLabel(picked, { prefix: false })}`;
  }

  showLunar(isLunar: boolean): void {
    this.update(() => {
      this.isLunar = isLunar;
    });
  }

  showMonth(index: number): void {
    this.update(() => {
      this.monthIndex = index;
    });
  }

  choose(day: DateTime): void {
    this.update(() => {
      this.selectedDay = day;
    });
  }

  returnToToday(): void {
    this.choose(this.today);
    this.showMonth(monthIndexSince1900(this.today));
  }
}
