/*
 * Keeps a range of two days with a counting basis, and derives from it the distance, the calendar
 * span and the counts of workdays and days off. User actions go through `change`, which replaces
 * the range and recounts in one update, so `counts` fits the range whenever the view is told. New
 * rules cause a recount, too. Until the first action the range is the current month and follows
 * the day.
 */
import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { daysInMonth } from '../../calendar_core/days/calendar_dates.ts';
import { copyTextWithToast } from '../../ui_common/cards/copy_text_with_toast.ts';
import { calendarSpanText, minCalcDate } from './calc_dates.ts';
import { type CountBasis, countBases, countDays, type DayCounts } from './count_days.ts';
import { DayBoundState } from './day_bound_state.ts';
import type { WorkdayRules } from './workday_rules.ts';

export interface CalculatorTabProps {
  readonly services: Services;
  readonly rules: WorkdayRules;
}

interface DateRange {
  readonly start: DateTime;
  readonly end: DateTime;
  readonly basis: CountBasis;
}

/**
 * The basis names start and end, so exchanging the days must exchange these names for the same day
 * to stay uncounted.
 */
const swappedBases: Readonly<Record<CountBasis, CountBasis>> = {
  both: 'both',
  excludeStart: 'excludeEnd',
  excludeEnd: 'excludeStart',
  neither: 'neither',
};

/** State of 日期间隔: how far two days are apart, and how many workdays lie between them. */
export class DateDifferenceMode extends DayBoundState<CalculatorTabProps> {
  range: DateRange = monthOf(this.today);
  /**
   * Must come after `range`, which `counted` reads.
   */
  counts: DayCounts = this.counted();

  override propsChanged(): void {
    this.update(() => {
      this.counts = this.counted();
    });
  }

  get distance(): number {
    // Does not depend on the basis: from 1 to 31 March it is 30, while `counts.totalDays` is 31 if
    // both ends count.
    return Math.abs(this.range.end.daysSince(this.range.start));
  }

  get isReversed(): boolean {
    return this.range.end.isBefore(this.range.start);
  }

  /** The distance in weeks: 6周3天 */
  get weeksText(): string {
    // 45 days give 6 weeks, as 6 × 7 = 42, and 3 days: 6周3天.
    return `${Math.floor(this.distance / 7)}周${this.distance % 7}天`;
  }

  get spanText(): string {
    return calendarSpanText(this.range.start, this.range.end);
  }

  get restDays(): number {
    // Weekend days and statutory days off together, since each counted day that is not a workday
    // is one of the two.
    return this.counts.totalDays - this.counts.workdays;
  }

  change(changes: Partial<DateRange>): void {
    // From now on a new day no longer replaces the range.
    this.isUsed = true;
    this.update(() => {
      this.range = { ...this.range, ...changes };
      this.counts = this.counted();
    });
  }

  /** Exchanges start and end. If one of the days does not count, it still does not. */
  swap(): void {
    const { start, end, basis } = this.range;
    this.change({ start: end, end: start, basis: swappedBases[basis] });
  }

  showMonth(): void {
    this.change(monthOf(this.today));
  }

  showYear(): void {
    const start = this.today.with({ month: 1, day: 1 });
    this.change({ start, end: start.with({ month: 12, day: 31 }), basis: 'both' });
  }

  showLast30Days(): void {
    const end = this.today;
    // Both ends count, so 29 days back make 30 days in all.
    const start = end.addDays(-29);
    // Near the lower limit the range gets shorter, as counting refuses days outside the
    // calculator's range.
    this.change({ start: start.isBefore(minCalcDate) ? minCalcDate : start, end, basis: 'both' });
  }

  copy(): Promise<void> {
    return copyTextWithToast(this.props.services, this.differenceCopyText(), this);
  }

  differenceCopyText(): string {
    const { range, counts, props } = this;
    return [
      `${range.start.formatDateKey()} 至 ${range.end.formatDateKey()}`,
      `相隔 ${this.distance} 天（${this.weeksText}）`,
      `日历跨度 ${this.spanText}`,
      `${countBases[range.basis].label}，共 ${counts.totalDays} 天`,
      `工作日 ${counts.workdays} 天，休息日 ${this.restDays} 天`,
      `普通周末 ${counts.weekendDays} 天，放假 ${counts.holidayDays} 天，补班 ${counts.makeupDays} 天（已计入工作日）`,
      `规则：${props.rules.fullText}`,
    ].join('\n');
  }

  /**
   * Sets the fields without `change`, which would mark the range as used and so stop it from
   * following the day.
   */
  protected override beginWith(today: DateTime): void {
    this.range = monthOf(today);
    this.counts = this.counted();
  }

  private counted(): DayCounts {
    const { start, end, basis } = this.range;
    return countDays(this.props.rules, start, end, basis);
  }
}

/**
 * The last day comes from the length of the month: in February 2028 the range ends on the 29th.
 */
function monthOf(today: DateTime): DateRange {
  const { year, month } = today;
  return {
    start: today.with({ day: 1 }),
    end: today.with({ day: daysInMonth(year, month) }),
    basis: 'both',
  };
}
