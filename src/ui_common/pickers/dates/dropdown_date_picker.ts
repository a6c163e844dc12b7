import type { Cancel, Clock } from '../../../base/time/clock.ts';
import { DateTime } from '../../../base/time/date_time.ts';
import {
  daysInMonth,
  firstCalendarYear,
  lastCalendarYear,
} from '../../../calendar_core/days/calendar_dates.ts';
import { weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import { Ganzhi } from '../../../calendar_core/lunar/ganzhi.ts';
import { lunarDayName, lunarMonthName } from '../../../calendar_core/lunar/lunar_texts.ts';
import { lunarToSolar } from '../../../calendar_core/lunar/lunar_to_solar.ts';
import { LunarYear, lunarMonthOf } from '../../../calendar_core/lunar/lunar_year.ts';
import { type PickedDate, toPickedDate, toSolarDate } from '../../../calendar_core/lunar/picked_date.ts';
import type { ToastCenter } from '../../feedback/toast_center.ts';
import { ViewState } from '../../state/view_state.ts';

/** Solar dates, lunar ones, or either with a switch. */
export type PickerDateType = 'solar' | 'lunar' | 'all';

/** Whole dates, or only month and day, such as a birthday without its year. */
export type PickerFormatType = 'ymd' | 'md';

export interface DropdownDateOptions {
  readonly initialDate: PickedDate;
  readonly dateType?: PickerDateType | undefined;
  readonly formatType?: PickerFormatType | undefined;
}

interface DropdownDatePickerInput extends DropdownDateOptions {
  readonly clock: Clock;
  readonly toasts: ToastCenter;
}

interface ListedMonth {
  readonly month: number;
  readonly isLeapMonth: boolean;
}

type DateParts = Partial<Omit<PickedDate, 'isLunar'>>;

/** Dates without a year are converted as if they were of this one, a leap year. */
const yearOfYearless = 2032;
/** How long the wheels stand still before the other lists follow them. */
const settleTime = 200;

const years = Array.from(
  { length: lastCalendarYear - firstCalendarYear + 1 },
  (_, index) => firstCalendarYear + index,
);
export const yearTexts: readonly string[] = years.map(year => `${year}年`);
/** Lunar years with the solar ones in which they begin: 乙巳 (2025) */
export const lunarYearTexts: readonly string[] = years.map(year => `${new Ganzhi(year - 4)} (${year})`);

/** A date picked from lists of years, months and days. The lists only hold what exists. */
export class DropdownDatePickerState extends ViewState<DropdownDatePickerInput> {
  /** The chosen date. It has a year also when none is asked for. */
  private date: PickedDate;
  /** What the wheels show since they were turned, until they have stood still for a while. */
  private turned: DateParts = {};
  private stopWaiting: Cancel = () => {};
  /** The leap month of a date without a year, which no year can confirm. */
  private yearlessLeapMonth = 0;

  constructor(props: DropdownDatePickerInput) {
    super(props);
    const { initialDate, dateType = 'solar' } = props;
    const { year, isLunar } = initialDate;
    const knownYear = isListed(year) ? year : this.hasYear ? firstCalendarYear : yearOfYearless;
    const date = { ...initialDate, year: knownYear };
    const isConverted = dateType !== 'all' && isLunar !== (dateType === 'lunar');
    this.date = this.take(isConverted ? inOtherCalendar(date) : date);
  }

  get hasYear(): boolean {
    return this.props.formatType !== 'md';
  }

  get isLunar(): boolean {
    return this.date.isLunar;
  }

  /** The places of what is chosen in the lists. */
  get yearIndex(): number {
    return this.shown.year - firstCalendarYear;
  }

  get monthIndex(): number {
    const { month, isLeapMonth } = this.shown;
    return this.months.findIndex(listed => listed.month === month && listed.isLeapMonth === isLeapMonth);
  }

  get dayIndex(): number {
    return this.shown.day - 1;
  }

  get monthTexts(): readonly string[] {
    return this.months.map(({ month, isLeapMonth }) =>
      this.isLunar ? lunarMonthName(isLeapMonth ? -month : month) : `${month}月`,
    );
  }

  get dayTexts(): readonly string[] {
    return Array.from({ length: this.dayCountOf(this.date) }, (_, index) =>
      this.isLunar ? lunarDayName(index + 1) : `${index + 1}日`,
    );
  }

  /** The days with their weekdays: 1日 周三. Without a year, a day is on no weekday. */
  get dayTextsWithWeekdays(): readonly string[] {
    const first = this.hasYear && toSolarDate({ ...this.date, day: 1 });
    if (!first) return this.dayTexts;
    return this.dayTexts.map((text, index) => `${text} ${weekdayLabel(first.addDays(index).weekday, '周')}`);
  }

  chooseYear(index: number): void {
    this.choose({ year: firstCalendarYear + index });
  }

  chooseMonth(index: number): void {
    this.choose(this.months[index] ?? {});
  }

  chooseDay(index: number): void {
    this.choose({ day: index + 1 });
  }

  turnYear(index: number): void {
    this.turn({ year: firstCalendarYear + index });
  }

  turnMonth(index: number): void {
    this.turn(this.months[index] ?? {});
  }

  turnDay(index: number): void {
    this.turn({ day: index + 1 });
  }

  showLunar(isLunar: boolean): void {
    this.settle();
    if (isLunar === this.isLunar) return;
    const converted = inOtherCalendar(this.date);
    if (isListed(converted.year)) {
      this.update(() => {
        this.date = this.take(converted);
      });
    } else {
      this.props.toasts.showToast('该日期超出目标历法 1900—2100 年的选择范围', { owner: this });
    }
  }

  /** The chosen date, also while a wheel still turns. */
  confirm(): PickedDate {
    this.settle();
    return this.hasYear ? this.date : { ...this.date, year: 0 };
  }

  private get shown(): PickedDate {
    return { ...this.date, ...this.turned };
  }

  private get months(): readonly ListedMonth[] {
    const leapMonth = this.leapMonthOf(this.date);
    return Array.from({ length: 12 }, (_, index) => index + 1).flatMap(month => [
      { month, isLeapMonth: false },
      ...(month === leapMonth ? [{ month, isLeapMonth: true }] : []),
    ]);
  }

  private choose(parts: DateParts): void {
    this.update(() => {
      this.date = this.fit({ ...this.date, ...parts });
    });
  }

  /** Follows a wheel that turns. The months that it passes on its way must not cut the day short. */
  private turn(parts: DateParts): void {
    this.stopWaiting();
    this.stopWaiting = this.after(this.props.clock, settleTime, () => this.settle());
    this.update(() => {
      this.turned = { ...this.turned, ...parts };
    });
  }

  private settle(): void {
    this.stopWaiting();
    const { turned } = this;
    this.turned = {};
    this.choose(turned);
  }

  /** Takes over a date from outside these lists. */
  private take(date: PickedDate): PickedDate {
    this.yearlessLeapMonth = date.isLeapMonth ? date.month : 0;
    return this.fit({ ...date, year: isListed(date.year) ? date.year : firstCalendarYear });
  }

  /**
   * Gives a date that exists. In a year without the leap month it is the ordinary one, and the 31st of a short month is
   * its last day.
   */
  private fit(date: PickedDate): PickedDate {
    const isLeapMonth = date.isLeapMonth && date.month === this.leapMonthOf(date);
    const day = Math.min(date.day, this.dayCountOf({ ...date, isLeapMonth }));
    return { ...date, isLeapMonth, day };
  }

  /** The month that a leap month follows, 0 for none. */
  private leapMonthOf({ year, isLunar }: PickedDate): number {
    if (!isLunar) return 0;
    return this.hasYear ? (LunarYear.forYear(year)?.leapMonth ?? 0) : this.yearlessLeapMonth;
  }

  private dayCountOf({ year, month, isLunar, isLeapMonth }: PickedDate): number {
    if (!isLunar) return daysInMonth(this.hasYear ? year : yearOfYearless, month);
    // Each lunar month has 30 days in some years.
    return (this.hasYear && lunarMonthOf(year, isLeapMonth ? -month : month)?.dayCount) || 30;
  }
}

function isListed(year: number): boolean {
  return year >= firstCalendarYear && year <= lastCalendarYear;
}

/** The same day in the other calendar; without a real year the nearest that there is. */
function inOtherCalendar({ year, month, day, isLunar, isLeapMonth }: PickedDate): PickedDate {
  const solar = isLunar
    ? lunarToSolar(year, month, day, isLeapMonth)
    : DateTime.wall(year, month, Math.min(day, daysInMonth(year, month)));
  return toPickedDate(solar ?? DateTime.wall(year, month, day), !isLunar);
}
