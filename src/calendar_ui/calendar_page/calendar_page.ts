/*
 * Holds the chosen day and the months on display as two separate objects, both starting from the
 * clock's today.
 */
import type { Clock } from '../../base/time/clock.ts';
import { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { MonthController } from '../../month_grid/months/month_controller.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

/** Which day of the calendar is chosen, and which time it shows. */
export class CalendarPageState extends ViewState<{ readonly clock: Clock }> {
  readonly selection = new DaySelection(this.props.clock.today);
  readonly months = new MonthController(this.props.clock.today);

  returnToday(): void {
    // Read once, so that selection and months get the same day even around midnight.
    const { today } = this.props.clock;
    this.selection.day = today;
    this.months.showDate(today);
  }
}
