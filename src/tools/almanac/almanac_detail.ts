import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstCalendarYear, lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';

export interface AlmanacDetailInput {
  readonly services: Services;
  readonly date: DateTime;
}

const firstDay = DateTime.wall(firstCalendarYear);
const lastDay = DateTime.wall(lastCalendarYear, 12, 31);

/** State of 黄历详情: which day is open. */
export class AlmanacDetailState extends ViewState<AlmanacDetailInput> {
  date = this.props.date.date;
  /** How many days the user can turn to. */
  readonly dayCount = lastDay.daysSince(firstDay) + 1;

  override start(): void {
    this.listen(this.props.services.get(tickerKey).minutes, () => this.update());
  }

  override propsChanged(previous: AlmanacDetailInput): void {
    // The page is given another day, as after midnight. A user who has turned to a day of their own stays there.
    const isThere = this.date.isSameDay(previous.date);
    if (isThere && !previous.date.isSameDay(this.props.date)) this.showDay(this.indexOf(this.props.date));
  }

  get now(): DateTime {
    return this.props.services.get(deviceKey).clock.now;
  }

  get dayIndex(): number {
    return this.indexOf(this.date);
  }

  dayAt(index: number): DateTime {
    return firstDay.addDays(index);
  }

  showDay(index: number): void {
    this.update(() => {
      this.date = this.dayAt(Math.max(0, Math.min(index, this.dayCount - 1)));
    });
  }

  private indexOf(date: DateTime): number {
    return date.daysSince(firstDay);
  }
}
