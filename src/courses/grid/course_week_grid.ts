import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { ValueNotifier } from '../../base/change/change_notifier.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { DayStrip } from '../../ui_common/scroll/day_strip.ts';
import { GridRows } from '../../ui_common/scroll/grid_rows.ts';
import { ScrolledGridState } from '../../ui_common/scroll/scrolled_grid.ts';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';
import type { Zoomed } from '../../ui_common/zoom/pinch.ts';
import type { WeekGridProps } from './grid_props.ts';
import { daysOfTerm } from './term_days.ts';

/** Sizes in pixels, with texts of the usual size. */
export interface GridSizes {
  readonly axisWidth: number;
  readonly headHeight: number;
  readonly rowHeight: number;
}

interface WeekGridInput extends Omit<WeekGridProps, 'lessonsBetween' | 'display' | 'actions'> {
  readonly services: Services;
  /** How many days are in sight. */
  readonly columnCount: number;
  readonly sizes: GridSizes;
}

const [leastZoom, mostZoom] = [0.55, 2.8];
/** How far a mouse must move the days to turn the week, in pixels. */
const farEnough = 48;

/** The days of a term side by side. Scrolled by hand, it tells which week is at the left edge. */
export class CourseWeekGridState extends ScrolledGridState<WeekGridInput> {
  /** The days that can be scrolled through. */
  days = daysOfTerm(this.props.term, this.props.showWeekends);
  /** The place among these days, counted from 0. */
  strip = this.openStrip();
  readonly rows = new GridRows(
    new ValueNotifier(this.usualRowHeight * this.props.zoom),
    this.props.services.get(deviceKey).clock,
  );
  /** The week that the page takes for the shown one, from 0. */
  private shownWeek = this.weekOfProps;
  private isZoomed = false;

  override start(): void {
    this.listen(this.rows, () => this.followZoom());
    this.listen(this.props.services.get(textMeasureKey).revision, () => {
      this.fitRows();
      this.layOut(this.box);
    });
  }

  override stop(): void {
    this.rows.endZoom();
  }

  override propsChanged(previous: WeekGridInput): void {
    const { term, showWeekends, columnCount, zoom, sizes } = this.props;
    if (zoom !== previous.zoom || sizes !== previous.sizes) this.fitRows();
    const hasSameDays =
      showWeekends === previous.showWeekends &&
      term.firstWeekStart.isSameDay(previous.term.firstWeekStart) &&
      term.termEnd.isSameDay(previous.term.termEnd);
    const { weekOfProps } = this;
    if (!hasSameDays || columnCount !== previous.columnCount) {
      this.shownWeek = weekOfProps;
      this.days = daysOfTerm(term, showWeekends);
      this.strip = this.openStrip();
      this.layOut(this.box);
    } else if (weekOfProps !== this.shownWeek) {
      this.shownWeek = weekOfProps;
      this.strip.glideTo(this.placeOfWeek, 2 * this.daysPerWeek);
    }
  }

  get daysPerWeek(): number {
    return this.props.showWeekends ? 7 : 5;
  }

  protected override get firstOfWeek(): number | null {
    return this.props.columnCount === this.daysPerWeek ? 0 : null;
  }

  private get weekCount(): number {
    return this.days.length / this.daysPerWeek;
  }

  override get headHeight(): number {
    return Math.ceil(this.props.sizes.headHeight * this.textScale);
  }

  protected override get leastAxisWidth(): number {
    return this.props.sizes.axisWidth * this.textScale;
  }

  override readonly zoomedAt = (): Zoomed => ({
    height: this.rows.height.value,
    limit: height =>
      Math.min(Math.max(height, leastZoom * this.usualRowHeight), mostZoom * this.usualRowHeight),
    zoomTo: (height, y) => this.zoomRows(height, y),
  });

  /** Turns the week when a mouse that has moved the days lets go. `distance`: so many pixels to the right. */
  turnFrom(week: number, distance: number): void {
    const turned = Math.abs(distance) < farEnough ? week : week - Math.sign(distance);
    const next = Math.min(Math.max(turned, 0), this.weekCount - 1);
    this.tellWeek(next);
    this.strip.glideTo(next * this.daysPerWeek);
  }

  override rested(): void {
    // A finger has stopped the days on their way.
    if (this.strip.glideTarget === null) this.movedByHand();
  }

  protected override movedByHand(): void {
    this.tellWeek(this.weekInSight);
  }

  /** The week at the left edge. */
  get weekInSight(): number {
    const day = Math.max(Math.round(this.strip.place), 0);
    return Math.min(Math.floor(day / this.daysPerWeek), this.weekCount - 1);
  }

  private tellWeek(week: number): void {
    if (week === this.shownWeek) return;
    this.shownWeek = week;
    const { term, onVisibleWeekChanged } = this.props;
    onVisibleWeekChanged(term.firstWeekStart.addDays(7 * week));
  }

  private get weekOfProps(): number {
    const { term, week } = this.props;
    return Math.min(Math.max(term.weekNumberOf(week), 1), this.weekCount) - 1;
  }

  /** Where the shown week stands: with its first day, or with today where that would not be in sight. */
  private get placeOfWeek(): number {
    const { term, columnCount, services } = this.props;
    const first = this.weekOfProps * this.daysPerWeek;
    const today = DateTime.inZone(services.get(deviceKey).clock.instant, term.zone);
    const column = this.days.slice(first, first + this.daysPerWeek).findIndex(day => day.isSameDay(today));
    return first + Math.min(Math.max(column, 0), this.daysPerWeek - columnCount);
  }

  private get textScale(): number {
    return this.props.services.get(textMeasureKey).textScale;
  }

  private get usualRowHeight(): number {
    return this.props.sizes.rowHeight * this.textScale;
  }

  private openStrip(): DayStrip {
    const ends = { first: 0, last: this.days.length - 1 };
    return new DayStrip(this.props.columnCount, this.placeOfWeek, ends);
  }

  private fitRows(): void {
    const { rows } = this;
    // While two fingers zoom, they say how high the rows are.
    if (rows.isZooming) return;
    rows.height.value = this.usualRowHeight * this.props.zoom;
    rows.jumpTo(rows.top);
  }

  private followZoom(): void {
    const { isZooming, height } = this.rows;
    if (this.isZoomed && !isZooming) this.props.onZoomCommitted(height.value / this.usualRowHeight);
    this.isZoomed = isZooming;
  }
}
