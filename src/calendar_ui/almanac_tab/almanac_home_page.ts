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

/** What the page asks of the cards of the chosen day, while they are drawn. */
export interface DayCardsHandle {
  /** Lets the user choose a card to add. */
  addCard(): void;
}

const firstDay = DateTime.wall(firstCalendarYear);
const lastDay = DateTime.wall(lastCalendarYear, 12, 31);

/** The height for the month, the card of its day and two rows of the next card, above a phone's bar. */
const leastRoomForItems = 700;

/** Sizes at which the numbers can be read at arm's length. */
const textScale = { day: 1.3, lunar: 1.1 };

/** A month over the cards of its chosen day. It can be pulled taller, or scrolled away until only its week is left. */
export class AlmanacHomePageState extends ViewState<AlmanacHomePageInput> {
  readonly selection = sharedSelection(this.props.services);
  readonly hands = new MonthHands();
  /** Size of what the month and the cards share, in pixels; 0 until it has been measured. */
  room = { width: 0, height: 0 };
  /** How much taller the user has pulled the month, in pixels. */
  headerExtension = 0;
  /** Whether the week of the chosen day stays at the top after the rest of its month was scrolled away. */
  isWeekPinned = false;
  isAtTop = true;
  /** Whether the month stands beside the cards, in a wide window. Its days then have room for their items. */
  isBesideCards = false;
  /** How far the cards are scrolled from their beginning. They stay there when the page takes another form. */
  cardsOffset = 0;
  cards: DayCardsHandle | null = null;
  /** Whether the user is arranging the cards. */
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

  /** The chosen day, or the nearest one that this page reaches: the calendar tab goes on for ever. */
  get focusedDate(): DateTime {
    return withinCalendar(this.selection.day ?? this.today);
  }

  get date(): DateTime {
    return this.focusedDate;
  }

  /** Whether the items of a day can be read. A dot alone tells nobody what is there. */
  showsDay(day: DateTime): boolean {
    const showsItems = this.isBesideCards || (this.headerExtension > 0 && !this.isWeekPinned);
    return showsItems ? monthIndexSince1900(day) === this.monthIndex : day.isSameDay(this.focusedDate);
  }

  /** Whether the items of a day are out of sight, since the month of a low window leaves no room for them. */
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

  /** Chooses the same day of another month. */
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
    // A hidden page has no size.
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

  /** How the month is drawn. The same object until the user's settings change or the month is pulled. */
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

  /** How much taller the month stays when it is let go. */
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

  /** Where the page scrolls on to by itself; null where it may stay. */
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
    // The phone's bar moves away and leaves its room to a tall month.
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
      // Without bars, which would have to be laid out anew in each frame.
      moving: { ...tall, showsItems: false },
      // With dots: rows are low in one month and high in the next, so that bars would come and go.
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
