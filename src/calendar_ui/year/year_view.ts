import type { CalendarView } from '../../app_state/enumerations.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Cancel, Clock } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstCalendarYear, lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { kept } from '../../month_grid/grid/kept.ts';
import { dayInMonth } from '../../month_grid/month_geometry.ts';
import type { MonthController } from '../../month_grid/months/month_controller.ts';
import { MonthListLayout } from '../../month_grid/months/month_list_layout.ts';
import {
  type MonthListBox,
  type MonthListState,
  MonthScroller,
} from '../../month_grid/months/month_scroller.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { type YearLayout, yearHeadHeight, yearLayout } from './year_layout.ts';

interface YearViewInput {
  /** Its `month` is in the year that fills most of the view. */
  readonly control: MonthController;
  readonly selection: DaySelection;
  readonly selectView: (view: CalendarView) => void;
  readonly isCompact: boolean;
  readonly settings: AppSettings;
  readonly clock: Clock;
}

const years = new MonthListLayout(() => 1, lastCalendarYear - firstCalendarYear + 1, indexOfYear);

/** State of the list of all years from 1900 to 2100. */
export class YearViewState extends ViewState<YearViewInput> implements MonthListState {
  /** Scrolls the list, whose rows are years. */
  readonly scroller = new MonthScroller(years, indexOfYear(this.props.control.month.value));
  layout: YearLayout = this.layoutFor(this.scroller.box);
  /** The date that was asked for, until the user moves on. */
  private askedDate: DateTime | null = null;
  private isUserScrolling = false;
  /** Whether a month was opened. The list may still move until that is seen. */
  private isLeaving = false;
  private cancelSnap: Cancel = () => {};

  override start(): void {
    const { control, settings } = this.props;
    this.isLeaving = false;
    this.listen(this.scroller, () => this.tellYear());
    this.listen(control.move, () => this.followMove());
    control.showsDay = day => day.year === control.month.value.year;
    this.listen(settings.calendarDisplayRevision, () => this.layOut(this.scroller.box));
    this.own(() => this.cancelSnap());
    this.followMove();
  }

  override stop(): void {
    this.scroller.dropUnseen();
  }

  override propsChanged({ isCompact }: YearViewInput): void {
    if (isCompact !== this.props.isCompact) this.layOut(this.scroller.box);
  }

  layOut(box: MonthListBox): void {
    // A hidden list has no size.
    if (box.height <= 0) return;
    this.update(() => {
      this.layout = kept(this.layout, this.layoutFor(box));
      this.scroller.layOut(box, this.layout.yearHeight);
    });
    if (this.askedDate) this.showDate(this.askedDate);
    this.followMove();
  }

  scrolled(offset: number): void {
    const isGliding = this.scroller.glideTarget !== null;
    if (!this.scroller.scrolled(offset) || isGliding) return;
    this.isUserScrolling = true;
    this.askedDate = null;
    this.cancelSnap();
  }

  rested(): void {
    const { clock, settings } = this.props;
    if (!this.isUserScrolling) return;
    this.isUserScrolling = false;
    this.takeSelectionAlong();
    if (!settings.autoScrollSnap) return;
    this.cancelSnap = clock.after(500, () => {
      this.scroller.glideTo(this.nearestWholeYear);
      this.takeSelectionAlong();
    });
  }

  /** Opens a month at its first day, or at the chosen day if that is in it. */
  openMonth(month: DateTime): void {
    this.isLeaving = true;
    const { selection, selectView } = this.props;
    const { day } = selection;
    if (day?.year !== month.year || day.month !== month.month) selection.day = month;
    selectView('month');
  }

  private followMove(): void {
    const next = this.scroller.rowHeight > 0 && this.props.control.takeMove();
    if (!next) return;
    this.cancelSnap();
    if ('to' in next) {
      this.showDate(next.to);
    } else {
      this.askedDate = null;
      this.scroller.jumpTo(this.scroller.destination + next.by);
      this.takeSelectionAlong();
    }
  }

  /**
   * Shows the year of a date. Its month stands at the top, or lower where much of the next year would come into sight.
   */
  private showDate(date: DateTime): void {
    this.askedDate = date;
    const { scroller, layout } = this;
    const { columns, monthHeight, spacing, yearHeight } = layout;
    const top = yearHeadHeight + Math.floor((date.month - 1) / columns) * (monthHeight + spacing);
    const hiddenHeight = Math.max(0, yearHeight - scroller.box.height);
    scroller.jumpTo(indexOfYear(date) + Math.min(top, hiddenHeight) / yearHeight);
  }

  /**
   * The nearest place where one year alone is in sight. The list is there already if its year is higher than the view
   * and reaches beyond it.
   */
  private get nearestWholeYear(): number {
    const { place, rowsInView } = this.scroller;
    const shown = Math.min(rowsInView, 1);
    const next = Math.ceil(place);
    if (place + shown <= next) return place;
    // From the very middle the list goes back.
    return next - place < place - (next - shown) ? next : next - shown;
  }

  private tellYear(): void {
    const { month } = this.props.control;
    const year = firstCalendarYear + this.scroller.mostVisibleRow;
    if (year !== month.value.year) month.value = DateTime.wall(year);
  }

  /** Moves the chosen day to the year in sight. */
  private takeSelectionAlong(): void {
    const { control, selection } = this.props;
    const { day } = selection;
    const { year } = control.month.value;
    if (day && day.year !== year && !this.isLeaving)
      selection.day = dayInMonth({ year, month: day.month }, day.day);
  }

  private layoutFor({ width, height }: MonthListBox): YearLayout {
    const { isCompact, settings } = this.props;
    return yearLayout({ width, height, isCompact, showsLunarDays: settings.yearViewShowLunar });
  }
}

function indexOfYear({ year }: DateTime): number {
  return Math.min(Math.max(year, firstCalendarYear), lastCalendarYear) - firstCalendarYear;
}
