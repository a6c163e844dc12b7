/*
 * Keeps a scrolling list and a month controller in step, in both directions. A move requested from
 * the controller becomes a glide or a jump of the scroller, and each change of the scroller writes
 * the month with most days in sight back to the controller. Positions are counted in rows, and a
 * move is taken only once a layout has given the rows a height. Scrolling shows the numbers; a
 * rest brings the emphasis back first and hides the numbers after it.
 */
import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { firstOfMonthSince1900, monthCount, monthGeometry, monthIndexSince1900 } from '../month_geometry.ts';
import type { MonthController } from './month_controller.ts';
import { MonthListLayout } from './month_list_layout.ts';
import { type MonthListBox, type MonthListState, MonthScroller } from './month_scroller.ts';

interface MenuBarMonthListInput {
  readonly months: MonthController;
  /** Whether a week that two months share stands once, with the later one. */
  readonly continuousWeeks: boolean;
  readonly weekStart: number;
  readonly clock: Clock;
}

const rowsInView = 6;
const lastIndex = monthCount - 1;

/** Months that flow into each other, with their numbers over them while they move. */
export class MenuBarMonthListState extends ViewState<MenuBarMonthListInput> implements MonthListState {
  /**
   * Made while the fields are set up, so the base constructor must have stored the props by then.
   */
  readonly scroller = this.createScroller();
  areNumbersShown = false;
  /** The month that stands out from the others once the list has come to rest. */
  emphasisedMonth: DateTime | null = null;
  /**
   * Cancels whichever of the two rest timers is pending.
   */
  private cancelRest: Cancel = () => {};

  override start(): void {
    this.listen(this.scroller, () => this.tellMonth());
    this.listen(this.props.months.move, () => this.followMove());
  }

  /** How many weeks a month shows, or undefined when it shows all of them by itself. */
  weekCountOf(index: number): number | undefined {
    if (!this.props.continuousWeeks) return undefined;
    // The layout gives the last month six rows, more than it has weeks, so its count comes from
    // its geometry.
    return index === lastIndex ? this.geometryOf(index).rowCount : this.scroller.layout.rowsOf(index);
  }

  layOut(box: MonthListBox): void {
    // Without a height there are no rows to count in, so the earlier layout stays.
    if (box.height <= 0) return;
    this.scroller.layOut(box, box.height / rowsInView);
    // A move asked for before the first layout, such as the controller's opening one, is made
    // here.
    this.followMove();
    if (!this.areNumbersShown) this.emphasise();
  }

  scrolled(offset: number): void {
    if (!this.scroller.scrolled(offset)) return;
    // Moving again before the rest is over must stop the timers, or the numbers would vanish
    // during the scroll.
    this.cancelRest();
    if (this.areNumbersShown) return;
    this.update(() => {
      this.areNumbersShown = true;
      this.emphasisedMonth = null;
    });
  }

  rested(): void {
    if (!this.areNumbersShown) return;
    const { clock } = this.props;
    this.cancelRest();
    this.cancelRest = this.after(clock, 160, () => {
      this.emphasise();
      // Replaces the first timer's cancel function, so a scroll during the second wait can still
      // stop it.
      this.cancelRest = this.after(clock, 690, () =>
        this.update(() => {
          this.areNumbersShown = false;
        }),
      );
    });
  }

  private emphasise(): void {
    const { continuousWeeks, months } = this.props;
    this.update(() => {
      // Where each month stands by itself there is no neighbour to set it off from, so nothing is
      // emphasised.
      this.emphasisedMonth = continuousWeeks ? months.month.value : null;
    });
  }

  private followMove(): void {
    const { months } = this.props;
    // The height is tested first because takeMove empties the move; taken too early, it would be
    // lost.
    const next = this.scroller.rowHeight > 0 && months.takeMove();
    if (!next) return;
    const { layout } = this.scroller;
    if ('by' in next) {
      this.scroller.glideTo(layout.startRowOf(monthIndexSince1900(months.month.value) + next.by));
    } else {
      // A jump ends any rest at once. The emphasis is set last, when the controller can already
      // hold the new month.
      this.scroller.jumpTo(layout.startRowOf(monthIndexSince1900(next.to)));
      this.cancelRest();
      this.areNumbersShown = false;
      this.emphasise();
    }
  }

  private tellMonth(): void {
    const { month } = this.props.months;
    const index = this.mostVisibleMonth;
    // Written only when the month differs, so scrolling within a month leaves the controller's
    // value alone.
    if (index !== monthIndexSince1900(month.value)) month.value = firstOfMonthSince1900(index);
  }

  /** The month of which most days are in sight. Of several the one that was it before, else the first. */
  private get mostVisibleMonth(): number {
    // Judged at the scroller's destination, not at its present place.
    const { layout, destination: top } = this.scroller;
    const bottom = top + rowsInView;
    const current = monthIndexSince1900(this.props.months.month.value);
    // The current month with 0 days is the starting point, so it stays when nothing else counts.
    let [mostVisible, mostDays] = [current, 0];
    // The last days of a month may stand in the first row of the next one.
    for (let index = Math.max(layout.indexAt(top) - 1, 0); index < monthCount; index++) {
      if (layout.startRowOf(index) >= bottom) break;
      const days = this.daysInSight(index, top, bottom);
      if (days > mostDays || (days === mostDays && index === current))
        [mostVisible, mostDays] = [index, days];
    }
    return mostVisible;
  }

  /**
   * Sums the days of each row, weighted by how much of the row is in view. One row past the start
   * of October 2025, with shared weeks, that is 3 × 7 + 5 = 26, against 16 for November.
   */
  private daysInSight(index: number, top: number, bottom: number): number {
    const { firstColumn, dayCount, rowCount } = this.geometryOf(index);
    // A month by itself stretches its weeks over six rows, so each of five weeks is 1.2 rows high.
    const height = this.props.continuousWeeks ? 1 : rowsInView / rowCount;
    let days = 0;
    for (let row = 0; row < rowCount; row++) {
      const start = this.scroller.layout.startRowOf(index) + row * height;
      const visible = Math.min(bottom, start + height) - Math.max(top, start);
      // Leaves out cells of neighbouring months: October 2025 covers cells 2 to 32, so its first
      // row has 7 - 2 = 5 days and its fifth 33 - 28 = 5.
      const daysInRow = Math.min(firstColumn + dayCount, row * 7 + 7) - Math.max(firstColumn, row * 7);
      days += Math.max(visible, 0) * daysInRow;
    }
    return days;
  }

  private createScroller(): MonthScroller {
    const { continuousWeeks, months } = this.props;
    const layout = new MonthListLayout(index => {
      // Six rows for the last month let it scroll up to the top of the view, as there is nothing
      // after it to fill the space.
      if (!continuousWeeks || index === lastIndex) return rowsInView;
      const { firstColumn, dayCount } = this.geometryOf(index);
      // Counts only weeks that end within the month; a week left unfinished becomes the first row
      // of the next one.
      return Math.floor((firstColumn + dayCount) / 7);
    });
    return new MonthScroller(layout, layout.startRowOf(monthIndexSince1900(months.month.value)), 220);
  }

  private geometryOf(index: number) {
    return monthGeometry(firstOfMonthSince1900(index), this.props.weekStart);
  }
}
