import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { Ticker } from '../../base/time/ticker.ts';
import {
  formatCalendarDateLabel,
  type PickedDate,
  toPickedDate,
} from '../../calendar_core/lunar/picked_date.ts';
import type { PickerDateType } from '../../ui_common/pickers/dates/dropdown_date_picker.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { DaySelection } from '../grid/day_selection.ts';
import { dayInMonth, firstOfMonthSince1900, monthIndexSince1900 } from '../month_geometry.ts';

export interface DatePickerOptions {
  /** The date at first. In year 0 it is a date without a year, for which the current one is shown. */
  readonly initialDate: DateTime;
  readonly dateType?: PickerDateType | undefined;
  readonly startInLunar?: boolean | undefined;
}

interface MonthCalendarDatePickerInput extends DatePickerOptions {
  readonly clock: Clock;
  readonly ticker: Ticker;
}

/** Which day is about to be picked, and the month that is looked at meanwhile. */
export class MonthCalendarDatePickerState extends ViewState<MonthCalendarDatePickerInput> {
  isLunar = this.props.dateType === 'lunar' || this.props.startInLunar === true;
  /** The day that is chosen in the picker. The one that is chosen on the page behind stays. */
  readonly selection: DaySelection;
  monthIndex: number;

  constructor(props: MonthCalendarDatePickerInput) {
    super(props);
    const { year, month, day } = props.initialDate;
    const initialDay = dayInMonth({ year: year < 1 ? this.today.year : year, month }, day);
    this.selection = new DaySelection(initialDay);
    this.monthIndex = monthIndexSince1900(initialDay);
    this.selection.isFocusDue = true;
  }

  override start(): void {
    this.listen(this.selection, () => this.showMonth(monthIndexSince1900(this.selectedDay)));
    this.listen(this.props.ticker.days, () => this.update());
  }

  get selectedDay(): DateTime {
    return this.selection.day ?? this.today;
  }

  get today(): DateTime {
    return this.props.clock.today;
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

  /** Names the picked date, with its year only where that is not the year of the month in sight. */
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

  returnToToday(): void {
    // The button that was pressed is about to go, and would take the focus along.
    this.selection.moveFocusTo(this.today);
    this.showMonth(monthIndexSince1900(this.today));
  }
}
