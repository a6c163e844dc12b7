import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import type { MonthController } from './month_controller.ts';
import type { MonthListBox, MonthListState, MonthScroller } from './month_scroller.ts';

interface SnappingListInput {
  readonly months: MonthController;
  readonly settings: AppSettings;
  readonly clock: Clock;
}

/**
 * State of a list with a row for each month or year. The list goes where its controller sends it. After the user has
 * scrolled, it takes the chosen day along and comes to rest on whole rows, if the user wants that.
 */
export abstract class SnappingListState<Input extends SnappingListInput>
  extends ViewState<Input>
  implements MonthListState
{
  abstract readonly scroller: MonthScroller;
  /** The date that the controller has asked for, until the user moves on. */
  protected askedDate: DateTime | null = null;
  protected isUserScrolling = false;
  protected cancelSnap: Cancel = () => {};

  override start(): void {
    this.listen(this.scroller, () => this.tellMonth());
    this.listen(this.props.months.move, () => this.followMove());
    this.own(() => this.cancelSnap());
  }

  abstract layOut(box: MonthListBox): void;

  scrolled(offset: number): void {
    const isGliding = this.scroller.glideTarget !== null;
    if (!this.scroller.scrolled(offset) || isGliding) return;
    this.isUserScrolling = true;
    this.askedDate = null;
    this.cancelSnap();
  }

  rested(): void {
    if (!this.isUserScrolling) return;
    this.isUserScrolling = false;
    this.takeSelectionAlong();
    if (!this.snaps) return;
    this.cancelSnap = this.props.clock.after(500, () => {
      this.scroller.glideTo(this.nearestRest);
      this.takeSelectionAlong();
    });
  }

  /** Makes the move that the controller asks for, once the list has a size. */
  protected followMove(): void {
    const next = this.scroller.rowHeight > 0 && this.props.months.takeMove();
    if (!next) return;
    this.cancelSnap();
    if ('to' in next) {
      this.showDate(next.to);
    } else {
      this.askedDate = null;
      this.moveBy(next.by);
      this.takeSelectionAlong();
    }
  }

  protected showDate(date: DateTime): void {
    this.askedDate = date;
    this.scroller.jumpTo(this.placeOf(date));
  }

  protected get snaps(): boolean {
    return this.props.settings.autoScrollSnap;
  }

  /** The place nearest to the present one at which the list may come to rest. */
  protected abstract get nearestRest(): number;
  /** Where the list has to stand for a date. */
  protected abstract placeOf(date: DateTime): number;
  protected abstract moveBy(rowCount: number): void;
  /** Tells the controller which month is in sight. */
  protected abstract tellMonth(): void;
  /** Chooses a day in sight when the user has left the chosen one behind. */
  protected abstract takeSelectionAlong(): void;
}
