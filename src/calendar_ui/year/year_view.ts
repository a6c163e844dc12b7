import type { CalendarView } from '../../app_state/enumerations.ts';
import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { Clock } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstCalendarYear, lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { kept } from '../../month_grid/grid/kept.ts';
import { dayInMonth } from '../../month_grid/month_geometry.ts';
import type { MonthController } from '../../month_grid/months/month_controller.ts';
import { MonthListLayout } from '../../month_grid/months/month_list_layout.ts';
import { type MonthListBox, MonthScroller } from '../../month_grid/months/month_scroller.ts';
import { SnappingListState } from '../../month_grid/months/snapping_list.ts';
import { type YearLayout, yearHeadHeight, yearLayout } from './year_layout.ts';

interface YearViewInput {
  /** Its `month` is in the year that fills most of the view. */
  readonly months: MonthController;
  readonly selection: DaySelection;
  readonly selectView: (view: CalendarView) => void;
  readonly isCompact: boolean;
  readonly settings: AppSettings;
  readonly clock: Clock;
}

const years = new MonthListLayout(() => 1, lastCalendarYear - firstCalendarYear + 1, indexOfYear);

/** State of the list of all years from 1900 to 2100. */
export class YearViewState extends SnappingListState<YearViewInput> {
  /** Scrolls the list, whose rows are years. */
  readonly scroller = new MonthScroller(years, indexOfYear(this.props.months.month.value));
  layout: YearLayout = this.layoutFor(this.scroller.box);
  /** Whether a month was opened. The list may still move until that is seen. */
  private isLeaving = false;

  override start(): void {
    super.start();
    const { months, settings } = this.props;
    this.isLeaving = false;
    months.showsDay = day => day.year === months.month.value.year;
    this.listen(settings.calendarDisplayRevision, () => this.layOut(this.scroller.box));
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

  /** Opens a month at its first day, or at the chosen day if that is in it. */
  openMonth(month: DateTime): void {
    this.isLeaving = true;
    const { selection, selectView } = this.props;
    const { day } = selection;
    if (day?.year !== month.year || day.month !== month.month) selection.day = month;
    selectView('month');
  }

  /** The month of the date stands at the top, or lower where much of the next year would come into sight. */
  protected override placeOf(date: DateTime): number {
    const { scroller, layout } = this;
    const { columns, monthHeight, spacing, yearHeight } = layout;
    const top = yearHeadHeight + Math.floor((date.month - 1) / columns) * (monthHeight + spacing);
    const hiddenHeight = Math.max(0, yearHeight - scroller.box.height);
    return indexOfYear(date) + Math.min(top, hiddenHeight) / yearHeight;
  }

  protected override moveBy(yearCount: number): void {
    this.scroller.jumpTo(this.scroller.destination + yearCount);
  }

  /**
   * The nearest place where one year alone is in sight. The list is there already if its year is higher than the view
   * and reaches beyond it.
   */
  protected override get nearestRest(): number {
    const { place, rowsInView } = this.scroller;
    const shown = Math.min(rowsInView, 1);
    const next = Math.ceil(place);
    if (place + shown <= next) return place;
    // From the very middle the list goes back.
    return next - place < place - (next - shown) ? next : next - shown;
  }

  protected override tellMonth(): void {
    const { month } = this.props.months;
    const year = firstCalendarYear + this.scroller.mostVisibleRow;
    if (year !== month.value.year) month.value = DateTime.wall(year);
  }

  /** Moves the chosen day to the year in sight. */
  protected override takeSelectionAlong(): void {
    const { months, selection } = this.props;
    const { day } = selection;
    const { year } = months.month.value;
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
