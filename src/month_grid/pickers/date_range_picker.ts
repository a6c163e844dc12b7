import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { dateText } from '../../calendar_core/days/date_texts.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { dayAfterKey, type PressedKey } from '../day_keys.ts';
import { firstOfMonthSince1900, monthIndexSince1900 } from '../month_geometry.ts';

/** Whole days, both included. */
export interface DateRange {
  readonly start: DateTime;
  readonly end: DateTime;
}

export interface DateRangeOptions {
  /** The range that is marked at first. Times of day do not count. */
  readonly initialRange: DateRange;
  /** What can be chosen; without them all that the calendar shows. */
  readonly firstDay?: DateTime | undefined;
  readonly lastDay?: DateTime | undefined;
}

interface DateRangePickerInput extends DateRangeOptions {
  readonly clock: Clock;
  readonly weekStart: number;
}

/** The state of a picker for ranges. The first press begins a range, the second one ends it. */
export class DateRangePickerState extends ViewState<DateRangePickerInput> {
  from = this.props.initialRange.start.date;
  /** The last day of the range. Null until it is chosen. */
  to: DateTime | null = this.props.initialRange.end.date;
  monthIndex = monthIndexSince1900(this.from);
  /** The day that has to get the focus, since the keyboard has moved it there. */
  focusedDay: DateTime | null = null;

  get today(): DateTime {
    return this.props.clock.today;
  }

  /** The chosen range. Null as long as it has no end. */
  get range(): DateRange | null {
    return this.to && { start: this.from, end: this.to };
  }

  /** The range in words: 2025年10月9日 – 2025年10月21日 */
  get label(): string {
    return `${dateText(this.from)} – ${this.to ? dateText(this.to) : '结束日期'}`;
  }

  /** The day that the Tab key finds. */
  get tabStop(): DateTime {
    const days = [this.focusedDay, this.from, this.to, this.today];
    const isShown = (day: DateTime | null) => day !== null && monthIndexSince1900(day) === this.monthIndex;
    return days.find(isShown) ?? firstOfMonthSince1900(this.monthIndex);
  }

  isIn(day: DateTime): boolean {
    return day.epochDay >= this.from.epochDay && day.epochDay <= (this.to ?? this.from).epochDay;
  }

  isEnabled(day: DateTime): boolean {
    const { firstDay, lastDay } = this.props;
    return !(firstDay && day.daysSince(firstDay) < 0) && !(lastDay && day.daysSince(lastDay) > 0);
  }

  choose(day: DateTime): void {
    if (!this.isEnabled(day)) return;
    this.update(() => {
      if (this.to || day.isBefore(this.from)) {
        this.from = day;
        this.to = null;
      } else {
        this.to = day;
      }
      this.focusedDay = day;
    });
  }

  showMonth(index: number): void {
    this.update(() => {
      this.monthIndex = index;
    });
  }

  /** Takes a key. True when it leads to another day. */
  pressKey(pressed: PressedKey): boolean {
    const day = dayAfterKey(this.tabStop, pressed, this.props.weekStart);
    if (!day) return false;
    this.update(() => {
      this.focusedDay = day;
      this.monthIndex = monthIndexSince1900(day);
    });
    return true;
  }
}
