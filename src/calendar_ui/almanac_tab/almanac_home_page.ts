import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { tabBarFactorsKey } from '../../app_state/tab_bar_factors.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstCalendarYear, lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import { agendaItemsKey } from '../../events/range/agenda_items.ts';
import { MonthHands } from '../../month_grid/by_hand/month_hands.ts';
import { sharedSelection } from '../../month_grid/grid/day_selection.ts';
import type { MonthPageOptions } from '../../month_grid/grid/month_page_options.ts';
import { dayInMonth, firstOfMonthSince1900, monthIndexSince1900 } from '../../month_grid/month_geometry.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { calendarPagesKey } from '../page/calendar_pages.ts';
import {
  baseMonthHeight,
  type MonthRows,
  maxExtension,
  monthRows,
  restingExtension,
  snapTarget,
} from './almanac_month_layout.ts';
import { arrangedCardsKey } from './arranged_cards.ts';

export interface AlmanacHomePageInput {
  readonly services: Services;
}

/** The cards of the chosen day, while they are drawn. */
export interface DayCardsHandle {
  /** Lets the user choose another one. */
  addCard(): void;
}

const firstDay = DateTime.wall(firstCalendarYear);
const lastDay = DateTime.wall(lastCalendarYear, 12, 31);

/** For the month, the card of its day and two rows of the next one, above a phone's bar. */
const leastRoomForItems = 700;

/** Numbers that can be read at arm's length. */
const textScale = { day: 1.3, lunar: 1.1 };

/** A month over the cards of its chosen day. It can be pulled taller, or scrolled away until only its week is left. */
export class AlmanacHomePageState extends ViewState<AlmanacHomePageInput> {
  readonly selection = sharedSelection(this.props.services);
  readonly hands = new MonthHands();
  /** What the month and the cards share, in pixels; 0 until it has been measured. */
  room = { width: 0, height: 0 };
  /** So much taller the month has been pulled. */
  headerExtension = 0;
  /** The week of the chosen day stays at the top, and the rest of its month has gone. */
  isWeekPinned = false;
  isAtTop = true;
  /** In a wide window, where its days have room for what is on them. */
  isBesideCards = false;
  /** So far the cards were scrolled in the form that the page had before. */
  cardsOffset = 0;
  cards: DayCardsHandle | null = null;
  /** The user arranges the cards. */
  isArranging = false;
  private options = this.buildOptions();
  private scrollOffset = 0;
  private isScrollingDown = false;

  override start(): void {
    const { services } = this.props;
    this.own(services.get(calendarPagesKey).add(this));
    this.listen(this.selection, () => this.update(() => this.pinWeek()));
    this.listen(services.get(tickerKey).days, () => this.update());
    const cards = services.get(arrangedCardsKey);
    this.isArranging = cards.isEditing;
    this.listen(cards, () => this.showArranging(cards.isEditing));
    this.listen(this.settings.calendarDisplayRevision, () => this.readSettings());
    this.readSettings();
  }

  get today(): DateTime {
    return this.props.services.get(deviceKey).clock.today;
  }

  /** The days and weeks of the other tab go on for ever. */
  get focusedDate(): DateTime {
    return withinCalendar(this.selection.day ?? this.today);
  }

  get date(): DateTime {
    return this.focusedDate;
  }

  /** A dot alone tells nobody what is there. */
  showsDay(day: DateTime): boolean {
    const showsItems = this.isBesideCards || (this.headerExtension > 0 && !this.isWeekPinned);
    return showsItems ? monthIndexSince1900(day) === this.monthIndex : day.isSameDay(this.focusedDate);
  }

  /** In a low window the month leaves no room for what is on its chosen day. */
  hidesItemsOf(day: DateTime): boolean {
    const isLow = this.room.height < leastRoomForItems && this.headerExtension === 0;
    const agenda = this.props.services.get(agendaItemsKey);
    return isLow && agenda.viewEntriesOfRange(day, day, { isView: true }).length > 0;
  }

  get isToday(): boolean {
    return this.focusedDate.isSameDay(this.today);
  }

  setFocusedDate(date: DateTime): void {
    this.selection.day = withinCalendar(date);
  }

  showDate(date: DateTime): void {
    this.setFocusedDate(date);
  }

  returnToday(): void {
    this.setFocusedDate(this.today);
  }

  stepDays(days: number): void {
    this.setFocusedDate(this.focusedDate.addDays(days));
  }

  get monthIndex(): number {
    return monthIndexSince1900(this.focusedDate);
  }

  /** The same day of another month. */
  showMonth(index: number): void {
    this.setFocusedDate(dayInMonth(firstOfMonthSince1900(index), this.focusedDate.day));
  }

  get weekIndex(): number {
    return this.weekIndexOf(this.focusedDate);
  }

  get weekCount(): number {
    return this.weekIndexOf(lastDay) + 1;
  }

  firstDayOfWeekAt(index: number): DateTime {
    return firstDayOfWeek(firstDay, this.settings.weekStart).addDays(index * 7);
  }

  showWeek(index: number): void {
    this.setFocusedDate(this.firstDayOfWeekAt(index));
  }

  measured(width: number, height: number): void {
    // Hidden, it has no size.
    if (width === 0 || (width === this.room.width && height === this.room.height)) return;
    const wasFull = this.headerExtension > 0 && this.headerExtension === this.maxExtension;
    this.update(() => {
      this.room = { width, height };
      this.extend(wasFull ? this.maxExtension : this.headerExtension);
    });
  }

  get maxExtension(): number {
    return maxExtension(this.room.height);
  }

  get monthHeight(): number {
    return baseMonthHeight + this.headerExtension;
  }

  /** The same object until the user's settings change. */
  get monthOptions(): MonthPageOptions {
    const { headerExtension, maxExtension, options } = this;
    if (headerExtension === 0) return options.low;
    return headerExtension === maxExtension ? options.tall : options.moving;
  }

  get rows(): MonthRows {
    return this.rowsOf(this.focusedDate);
  }

  rowsOf(date: DateTime, height = this.monthHeight): MonthRows {
    return monthRows(date, height, this.settings, this.monthOptions);
  }

  pullTo(extension: number): void {
    const limited = Math.max(0, Math.min(extension, this.maxExtension));
    if (limited !== this.headerExtension) this.update(() => this.extend(limited));
  }

  /** Where the month goes on to when it is let go. */
  restingExtension(velocity: number): number {
    return restingExtension(this.headerExtension, this.maxExtension, velocity);
  }

  scrolled(offset: number): void {
    if (offset === this.scrollOffset) return;
    this.isScrollingDown = offset > this.scrollOffset;
    this.scrollOffset = offset;
    const { isWeekPinned, isAtTop } = this;
    this.pinWeek();
    if (isWeekPinned !== this.isWeekPinned || isAtTop !== this.isAtTop) this.update();
  }

  /** Null where the page may stay. */
  snapTarget(largestOffset: number): number | null {
    if (this.headerExtension > 0) return null;
    const { scrollOffset: offset, isScrollingDown, rows } = this;
    return snapTarget({ offset, isScrollingDown, rows, largestOffset });
  }

  setArranging(isArranging: boolean): void {
    this.props.services.get(arrangedCardsKey).setEditing(isArranging);
  }

  private showArranging(isArranging: boolean): void {
    if (isArranging === this.isArranging) return;
    this.update(() => {
      this.isArranging = isArranging;
    });
    const text = isArranging ? '已进入小组件编辑模式' : '已退出小组件编辑模式';
    this.props.services.get(toastCenterKey).showOverlayToast(text, 'center', 1_200);
  }

  private pinWeek(): void {
    this.isAtTop = this.scrollOffset <= 0;
    this.isWeekPinned = this.headerExtension === 0 && this.scrollOffset >= this.rows.weekRowOffset;
  }

  private extend(extension: number): void {
    const { maxExtension } = this;
    this.headerExtension = Math.min(extension, maxExtension);
    // The phone's bar makes room for a tall month.
    this.props.services.get(tabBarFactorsKey).tabBarAlmanacFactor.value =
      maxExtension === 0 ? 1 : 1 - this.headerExtension / maxExtension;
  }

  private readSettings(): void {
    this.update(() => {
      this.options = this.buildOptions();
    });
  }

  private buildOptions() {
    const tall: MonthPageOptions = {
      filter: { isView: true },
      // The title of the page names the month.
      showsHeader: false,
      dayScale: textScale.day,
      lunarFontSize: this.settings.lunarFontSize * textScale.lunar,
    };
    return {
      tall,
      // Bars would have to be laid out anew in each frame.
      moving: { ...tall, showsItems: false },
      // Rows are low in one month and high in the next: bars would come and go.
      low: { ...tall, showsDots: true },
    };
  }

  private weekIndexOf(date: DateTime): number {
    return Math.floor(date.daysSince(this.firstDayOfWeekAt(0)) / 7);
  }

  private get settings() {
    return this.props.services.get(appSettingsKey);
  }
}

function withinCalendar(date: DateTime): DateTime {
  return date.isBefore(firstDay) ? firstDay : date.isAfter(lastDay) ? lastDay : date;
}
