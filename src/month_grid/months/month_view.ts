import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { TextMeasure } from '../../ui_common/text_measure/text_measure.ts';
import { MonthHands } from '../by_hand/month_hands.ts';
import type { DaySelection } from '../grid/day_selection.ts';
import { layOutMonth, leastMonthHeight, monthHeaderHeight, monthPageDays } from '../grid/month_layout.ts';
import type { MonthPageOptions } from '../grid/month_page_options.ts';
import { dayInMonth, firstOfMonthSince1900, monthIndexSince1900 } from '../month_geometry.ts';
import type { MonthController } from './month_controller.ts';
import { limitMonthHeight } from './month_height.ts';
import { wholeMonths } from './month_list_layout.ts';
import { type MonthListBox, MonthScroller } from './month_scroller.ts';
import { SnappingListState } from './snapping_list.ts';

interface MonthViewInput {
  readonly months: MonthController;
  readonly selection: DaySelection;
  readonly options: MonthPageOptions | undefined;
  readonly minMonthHeight: number;
  /** Whether the list comes to rest on whole months, if the user wants that too. */
  readonly snapToMonth: boolean;
  readonly settings: AppSettings;
  readonly text: TextMeasure;
  readonly clock: Clock;
}

/** How far down the view the week of a date may end when that date was asked for. */
const lowestWeekEnd = 0.72;

/** All months from 1900 to 2100, one below the other and each as high as the view, until the user zooms. */
export class MonthViewState extends SnappingListState<MonthViewInput> {
  /** The place of the list. Its rows are whole months. */
  readonly scroller = new MonthScroller(wholeMonths, monthIndexSince1900(this.props.months.month.value));
  readonly hands = new MonthHands();
  private hasZoomed = false;
  private isTakingAlong = false;

  override start(): void {
    super.start();
    const { months, selection, settings, text } = this.props;
    months.showsDay = day => this.isInSight(day) && (this.hasBars || selection.day?.isSameDay(day) === true);
    this.listen(this.hands.isBusy, () => this.followHands());
    this.listen(selection, () => this.followSelection());
    this.listen(settings.calendarDisplayRevision, () => this.update());
    this.listen(text.revision, () => this.layOut(this.scroller.box));
    this.followMove();
  }

  get monthHeight(): number {
    return this.scroller.rowHeight;
  }

  /** Whether the months have bars. A dot tells nobody what is there. */
  private get hasBars(): boolean {
    const { months, settings, text, options } = this.props;
    const days = monthPageDays(months.month.value, settings, options);
    const page = { width: this.scroller.box.width, height: this.monthHeight };
    return layOutMonth(page, days, settings, text, options).laneCount > 0;
  }

  layOut(box: MonthListBox): void {
    // A hidden list has no size.
    if (box.height <= 0) return;
    const { settings, text, options, minMonthHeight } = this.props;
    const leastHeight = Math.max(minMonthHeight, leastMonthHeight(box.width, settings, text, options));
    const wantedHeight = Math.max(Math.round(box.height), leastHeight);
    const monthHeight = this.hasZoomed ? this.monthHeight : wantedHeight;
    const { day } = this.props.selection;
    const wasInSight = this.isInSight(day);
    this.update(() => this.scroller.layOut(box, monthHeight));
    // In another size, the week of a date lies at another place.
    if (this.askedDate) this.showDate(this.askedDate);
    else if (day && wasInSight && !this.isInSight(day)) this.showDate(day);
    this.followMove();
  }

  /** Changes the height of the months. What lies `y` pixels below the upper edge stays there. */
  zoomTo(height: number, y: number): void {
    const { monthHeight, scroller } = this;
    // Between two pixels the texts would blur.
    const newHeight = Math.round(limitMonthHeight(height));
    if (monthHeight === 0 || newHeight === monthHeight) return;
    this.hasZoomed = true;
    this.askedDate = null;
    const place = scroller.place + y / monthHeight - y / newHeight;
    this.update(() => scroller.layOut(scroller.box, newHeight, place));
  }

  override rested(): void {
    // The list also pauses now and then while something is held at its edge.
    if (!this.hands.isBusy.value) super.rested();
  }

  protected override get snaps(): boolean {
    return this.props.snapToMonth && super.snaps;
  }

  protected override get nearestRest(): number {
    // From the very middle the list goes back.
    return Math.ceil(this.scroller.place - 0.5);
  }

  protected override moveBy(monthCount: number): void {
    this.scroller.glideTo(this.scroller.mostVisibleRow + monthCount);
  }

  /**
   * Keeps the list still while something is done by hand: nothing may move away from under it. What was scrolled to
   * stays as it is.
   */
  private followHands(): void {
    this.cancelSnap();
    if (this.hands.isBusy.value) {
      this.scroller.interruptGlide();
    } else if (this.isUserScrolling) {
      this.isUserScrolling = false;
      this.takeSelectionAlong();
    }
  }

  /** Brings the chosen day into sight, since the keyboard also leads to days that are not. */
  private followSelection(): void {
    const { day } = this.props.selection;
    if (!day || this.monthHeight === 0 || this.isTakingAlong || this.isInSight(day)) return;
    this.askedDate = null;
    this.scroller.glideTo(this.placeOf(day));
  }

  protected override takeSelectionAlong(): void {
    const { months, selection } = this.props;
    if (!selection.day || this.isInSight(selection.day)) return;
    this.isTakingAlong = true;
    selection.day = dayInMonth(months.month.value, selection.day.day);
    this.isTakingAlong = false;
  }

  private isInSight(day: DateTime | null): boolean {
    if (!day || this.monthHeight === 0) return false;
    const { destination, rowsInView } = this.scroller;
    const { start, height } = this.weekOf(day);
    const middle = start + height / 2;
    return middle > destination && middle < destination + rowsInView;
  }

  /**
   * Where the list has to stand for a date. Its month begins at the top, unless the week of the date would lie too low.
   * Then as many weeks stand above it as have room: none of them is cut.
   */
  protected override placeOf(date: DateTime): number {
    const month = monthIndexSince1900(date);
    const { start, height } = this.weekOf(date);
    const lowestEnd = lowestWeekEnd * this.scroller.rowsInView;
    if (start + height <= month + lowestEnd) return month;
    const weeksAbove = Math.round(lowestEnd / height) - 1;
    return Math.max(month, start - weeksAbove * height);
  }

  /** The week of a date: where it lies from the top of the list, and how high it is, both in months. */
  private weekOf(date: DateTime): { readonly start: number; readonly height: number } {
    const { settings, options } = this.props;
    const index = monthIndexSince1900(date);
    const { firstCell, rowCount } = monthPageDays(firstOfMonthSince1900(index), settings, options);
    const week = Math.floor((date.epochDay - firstCell) / 7);
    const header = Math.min(monthHeaderHeight(settings, options) / this.monthHeight, 1);
    const height = (1 - header) / rowCount;
    return { start: index + header + week * height, height };
  }

  protected override tellMonth(): void {
    const { month } = this.props.months;
    const index = this.scroller.mostVisibleRow;
    if (index !== monthIndexSince1900(month.value)) month.value = firstOfMonthSince1900(index);
  }
}
