import type { DateTime } from '../../base/time/date_time.ts';
import { monthText } from '../../calendar_core/days/date_texts.ts';
import type { DayCellStyle } from '../../month_grid/cell/day_cell.ts';
import type { MonthPageOptions } from '../../month_grid/grid/month_page_options.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { LeavePlan, LeavePlanData } from './leave_plan_data.ts';

interface LeavePlanCardProps {
  readonly plan: LeavePlanData;
}

export const dayFontSizes = { dayFontSize: 15, lunarFontSize: 10 };

const leaveMark = { mark: '拼', markFill: 'var(--leave-ground)', markColor: 'var(--leave)' };

export class LeavePlanCardState extends ViewState<LeavePlanCardProps> {
  /** Which plan is shown; at first the one with the most leave. */
  selectedPlanIndex = Math.max(this.props.plan.plans.length - 1, 0);
  monthOptions = this.buildMonthOptions();

  get selectedPlan(): LeavePlan | null {
    return this.props.plan.plans[this.selectedPlanIndex] ?? null;
  }

  /** The days that the month marks. */
  get range(): Pick<LeavePlan, 'start' | 'end'> {
    const { holidayStart: start, holidayEnd: end } = this.props.plan;
    return this.selectedPlan ?? { start, end };
  }

  /** The months of these days: 2027年5月, 2027年9月 - 10月, 2027年12月 - 2028年1月. */
  get monthTitle(): string {
    const { start, end } = this.range;
    if (end.year !== start.year) return `${monthText(start)} - ${monthText(end)}`;
    return monthText(start) + (end.month === start.month ? '' : ` - ${end.month}月`);
  }

  select(index: number): void {
    this.update(() => {
      this.selectedPlanIndex = index;
      this.monthOptions = this.buildMonthOptions();
    });
  }

  private buildMonthOptions(): MonthPageOptions {
    const { start, end } = this.range;
    const isInOneMonth = end.month === start.month;
    return {
      ...dayFontSizes,
      showsHeader: false,
      showsWeekNumbers: false,
      showsOtherMonths: false,
      showsMarks: false,
      // Two months share the grid. The days of the second one matter as much as those of the first.
      ...(!isInOneMonth && { weekCount: 6, showsMonthChips: true }),
      lastDay: end,
      styleOf: day => this.styleOf(day),
    };
  }

  private styleOf(day: DateTime): DayCellStyle | undefined {
    const { start, end } = this.range;
    if (day.epochDay < start.epochDay || day.epochDay > end.epochDay) return undefined;
    const [left, right] = [day.isSameDay(start) ? 10 : 0, day.isSameDay(end) ? 10 : 0];
    return {
      fill: 'var(--range)',
      radius: `${left}px ${right}px ${right}px ${left}px`,
      ...(this.selectedPlan?.leaveDates.some(date => date.isSameDay(day)) && leaveMark),
    };
  }
}
