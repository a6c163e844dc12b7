import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { MonthController } from '../../month_grid/months/month_controller.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

interface CalendarPageInput {
  readonly clock: Clock;
}

/** The page of the calendar tab: which day is chosen, and which time it shows. */
export class CalendarPageState extends ViewState<CalendarPageInput> {
  readonly selection = new DaySelection(this.props.clock.today);
  readonly months = new MonthController(this.props.clock.today);

  returnToday(): void {
    this.showDate(this.props.clock.today);
  }

  showDate(date: DateTime): void {
    this.selection.day = date;
    this.months.showDate(date);
  }
}
