import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek, weekNumberOfDays } from '../../calendar_core/days/weeks.ts';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';
import type { MonthPageActions } from '../../month_grid/grid/month_page_options.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { DayStrip } from '../../ui_common/scroll/day_strip.ts';
import { GridRows } from '../../ui_common/scroll/grid_rows.ts';
import { type GridBox, ScrolledGridState } from '../../ui_common/scroll/scrolled_grid.ts';
import { textMeasureKey } from '../../ui_common/text_measure/text_measure.ts';
import type { Zoomed } from '../../ui_common/zoom/pinch.ts';
import { GridHands } from './by_hand/grid_hands.ts';
import { hourHeightKey, limitHourHeight, usualHourHeight } from './hour_height.ts';
import type { TimeGridControl } from './time_grid_control.ts';
import { weekDaysLayout } from './week_days_layout.ts';

interface TimeGridInput {
  readonly services: Services;
  readonly control: TimeGridControl;
  readonly selection: DaySelection;
  readonly embedded: boolean;
}

const [leastAllDayHeight, mostAllDayHeight] = [42, 180];
/** How far a week may be moved without being turned, as a share of its width. */
const unnoticed = 0.08;
/** Room above an hour that is to be seen, in pixels: for the hour before it, and for the name of its line. */
const aboveHour = 60;
const aboveLine = 8;

/**
 * State of a grid: hours below one another, and days side by side out of an endless row. The control says how many days
 * are in sight.
 */
export class TimeGridState extends ScrolledGridState<TimeGridInput> {
  readonly strip = new DayStrip(
    this.props.control.dayCount,
    this.placeOf(this.props.selection.day ?? this.now),
  );
  readonly rows = new GridRows(
    this.props.embedded ? usualHourHeight() : this.props.services.get(hourHeightKey),
    this.props.services.get(deviceKey).clock,
  );
  readonly hands = new GridHands();
  private weekStart = this.settings.weekStart;
  /** The day at the left edge when it last came to rest. */
  private restingDay = this.strip.place;
  private dayPress: { readonly given: unknown; readonly press: MonthPageActions['onDayPressed'] } | null =
    null;
  private isUserScrolling = false;
  /** The day that was pressed while the days still moved. What comes to rest then does not choose another one. */
  private pressedDay: DateTime | null = null;
  private isTakingAlong = false;
  private cancelSnap: Cancel = () => {};

  constructor(props: TimeGridInput) {
    super(props);
    this.rows.top = this.topFor(this.now);
  }

  override start(): void {
    const { control, selection } = this.props;
    this.listen(control.move, () => this.followMove());
    control.showsDay = day => this.isDayInSight(day) && this.isHourInSight(day);
    this.listen(selection, () => this.followSelection());
    this.listen(this.settings.calendarDisplayRevision, () => this.followSettings());
    this.listen(this.props.services.get(textMeasureKey).revision, () => this.layOut(this.box));
    this.listen(this.rows.height, () => this.update());
    this.listen(this.hands.isBusy, () => this.followHands());
    this.own(() => this.cancelSnap());
    this.followMove();
  }

  get hourHeight(): number {
    return this.rows.height.value;
  }

  get allDayHeight(): number {
    return this.props.embedded ? 54 : this.settings.weekViewAllDayAreaHeight;
  }

  protected override get leastAxisWidth(): number {
    return 32 * this.textScale;
  }

  get textScale(): number {
    return this.props.services.get(textMeasureKey).textScale;
  }

  /** Height of the row that names the days. */
  get daysHeight(): number {
    if (this.strip.dayCount < 7) return Math.ceil(28 * this.textScale);
    const { services } = this.props;
    return weekDaysLayout(this.strip.columnWidth, services).height;
  }

  override get headHeight(): number {
    return this.daysHeight + this.allDayHeight;
  }

  get now(): DateTime {
    return this.props.services.get(deviceKey).clock.now;
  }

  /** Number of the week in sight. Empty unless the user wants to see it. */
  get weekNumber(): string {
    if (!this.settings.showWeeks) return '';
    const { place, dayCount } = this.strip;
    return weekNumberOfDays(DateTime.ofEpochDay(Math.round(place)), dayCount, this.settings);
  }

  get isTodayInSight(): boolean {
    return this.isDayInSight(this.now);
  }

  private isDayInSight({ epochDay }: DateTime): boolean {
    const { first, last } = this.strip.inSight;
    return epochDay >= first && epochDay <= last;
  }

  /** Whether a time is in sight. Midnight stands for a whole day, which is always in sight above the hours. */
  private isHourInSight(time: DateTime): boolean {
    const { height, coveredHeight = 0 } = this.box;
    const count = (height - this.headHeight - coveredHeight) / this.hourHeight;
    // The last hours never stand at the top, but further down.
    const fromTop = time.hour + time.minute / 60 - Math.min(this.rows.top, 24 - count);
    return time.isMidnight || (fromTop >= 0 && fromTop < count);
  }

  protected override get firstOfWeek(): number | null {
    return this.strip.dayCount === 7 ? this.placeOf(this.now) : null;
  }

  /** The days of a week in the rows in which they stand side by side: all in one, or in two around a fold. */
  rowsOfWeek(first: number): readonly { readonly first: number; readonly count: number }[] {
    if (!this.split) return [{ first, count: 7 }];
    const { firstCount } = this.split;
    return [
      { first, count: firstCount },
      { first: first + firstCount, count: 7 - firstCount },
    ];
  }

  override layOut(box: GridBox): void {
    super.layOut(box);
    // Around a fold a week is always shown whole, so that its days keep off it.
    if (this.isSplit) this.jumpTo(this.props.selection.day ?? this.now);
    this.followMove();
  }

  protected override movedByHand(): void {
    if (!this.isUserScrolling) this.pressedDay = null;
    this.isUserScrolling = true;
    this.cancelSnap();
  }

  override rested(): void {
    // While something is dragged at an edge, the days scroll on with pauses.
    if (!this.isUserScrolling || this.hands.isBusy.value) return;
    this.isUserScrolling = false;
    const { services, embedded } = this.props;
    const day = this.restingPlace;
    // Half a day says little, so one or three days always snap to whole ones. Whether a week does is up to the user.
    const snaps = this.strip.dayCount < 7 || this.settings.autoScrollSnap;
    if (this.isSplit || (snaps && !embedded && !this.turnsPages)) {
      this.cancelSnap = services.get(deviceKey).clock.after(100, () => this.strip.glideTo(day));
    }
    this.strip.rested();
    const isChosen = this.pressedDay !== null && this.isFrom(day, this.pressedDay);
    if (day !== this.restingDay && !isChosen) this.takeSelectionTo(DateTime.ofEpochDay(day));
    this.restingDay = day;
  }

  /**
   * Whether the browser turns the days like pages: a single day, unless something is dragged at its edge, which moves
   * the days on bit by bit.
   */
  get turnsPages(): boolean {
    return this.strip.dayCount === 1 && !this.props.embedded && !this.hands.isBusy.value;
  }

  /** The day at which the grid comes to rest: the nearest one or, around a fold, that of the next week on the way. */
  private get restingPlace(): number {
    const { place } = this.strip;
    if (!this.isSplit) return Math.round(place);
    const weeks = (place - this.restingDay) / 7;
    return this.restingDay + 7 * Math.sign(weeks) * Math.ceil(Math.abs(weeks) - unnoticed);
  }

  /** What two fingers or the wheel zoom at a height: the hours, or the room above them. */
  override readonly zoomedAt = (y: number): Zoomed => {
    const isAbove = y > this.daysHeight && y < this.headHeight && !this.props.embedded;
    return isAbove
      ? {
          height: this.allDayHeight,
          limit: limitAllDayHeight,
          zoomTo: height => this.setAllDayHeight(height),
        }
      : { height: this.hourHeight, limit: limitHourHeight, zoomTo: (height, y) => this.zoomRows(height, y) };
  };

  setAllDayHeight(height: number): void {
    if (this.props.embedded || !Number.isFinite(height)) return;
    this.update(() => this.settings.change({ weekViewAllDayAreaHeight: limitAllDayHeight(height) }));
  }

  /**
   * Chooses the day that is pressed and passes the press on to the page. The same function until the page's own is
   * another.
   */
  pressDay(onDayPressed: MonthPageActions['onDayPressed']): MonthPageActions['onDayPressed'] {
    if (!onDayPressed) return undefined;
    if (this.dayPress?.given !== onDayPressed) {
      const press = (day: DateTime, cell: Anchor) => {
        if (this.isUserScrolling) this.pressedDay = day;
        this.takeSelectionTo(day);
        onDayPressed(day, cell);
      };
      this.dayPress = { given: onDayPressed, press };
    }
    return this.dayPress.press;
  }

  private get settings() {
    return this.props.services.get(appSettingsKey);
  }

  private topFor({ hour, minute }: DateTime): number {
    const first = Math.floor(hour + minute / 60 - aboveHour / this.hourHeight);
    return Math.max(first - (aboveLine * this.textScale) / this.hourHeight, 0);
  }

  private followSettings(): void {
    const { weekStart } = this.settings;
    this.layOut(this.box);
    if (weekStart !== this.weekStart && this.props.selection.day) this.jumpTo(this.props.selection.day);
    this.weekStart = weekStart;
  }

  private placeOf(date: DateTime): number {
    const isWeek = this.props.control.dayCount === 7;
    return (isWeek ? firstDayOfWeek(date, this.settings.weekStart) : date).epochDay;
  }

  /** Lets the grid come to rest when something that was dragged at an edge is let go: it has moved the days on. */
  private followHands(): void {
    this.cancelSnap();
    if (!this.hands.isBusy.value) this.rested();
  }

  private followMove(): void {
    const next = this.strip.columnWidth > 0 && this.props.control.takeMove();
    if (!next) return;
    this.cancelSnap();
    this.isUserScrolling = false;
    if ('by' in next) {
      this.turnPages(next.by);
    } else if (next.to === 'now') {
      this.rows.jumpTo(this.topFor(this.now));
      this.jumpTo(this.now);
    } else {
      if (!this.isHourInSight(next.to)) this.rows.jumpTo(this.topFor(next.to));
      this.jumpTo(next.to);
    }
  }

  private jumpTo(date: DateTime): void {
    this.restingDay = this.placeOf(date);
    this.strip.jumpTo(this.restingDay);
  }

  private turnPages(count: number): void {
    const { strip, props } = this;
    const days = count * strip.dayCount;
    this.restingDay = Math.round(strip.destination) + days;
    strip.glideTo(this.restingDay);
    const { day } = props.selection;
    if (day) this.takeSelectionTo(day.addDays(days));
  }

  /** Follows the chosen day, which the keyboard also moves to days that are not in sight. */
  private followSelection(): void {
    const { day } = this.props.selection;
    if (!day || this.isTakingAlong || this.strip.columnWidth === 0) return;
    if (this.isFrom(Math.round(this.strip.destination), day)) return;
    this.restingDay = this.placeOf(day);
    this.strip.glideTo(this.restingDay);
  }

  /** Whether a day is in sight when `first` is at the left edge. */
  private isFrom(first: number, { epochDay }: DateTime): boolean {
    return epochDay >= first && epochDay < first + this.strip.dayCount;
  }

  private takeSelectionTo(day: DateTime): void {
    this.isTakingAlong = true;
    this.props.selection.day = day;
    this.isTakingAlong = false;
  }
}

function limitAllDayHeight(height: number): number {
  return Math.min(Math.max(height, leastAllDayHeight), mostAllDayHeight);
}
