import type { DateTime } from '../../base/time/date_time.ts';
import { firstCalendarYear, lastCalendarYear } from '../../calendar_core/days/calendar_dates.ts';
import { ViewState } from '../../ui_common/state/view_state.ts';
import { firstOfMonthSince1900, monthCount, monthIndexSince1900 } from '../month_geometry.ts';

interface YearMonthPanelInput {
  readonly today: DateTime;
  readonly initialMonth: DateTime;
  /** Called with the 1st of the month. */
  readonly onMonthPicked: (month: DateTime) => void;
}

interface PanelTile {
  /** A year, or a month counted from January 1900. */
  readonly value: number;
  readonly label: string;
  readonly isSelected: boolean;
  readonly isCurrent: boolean;
  readonly isEnabled: boolean;
}

const tileCount = 12;

/** The months of one year, and on request twelve years to choose it from. */
export class YearMonthPanelState extends ViewState<YearMonthPanelInput> {
  isYearPageShown = false;
  /** Rises whenever the keyboard gets another place. */
  focusMoves = 0;
  /** The month on which the keyboard stands. The months shown are those of its year. */
  private month = monthIndexSince1900(this.props.initialMonth);
  private year = 0;
  /**
   * The first of the twelve years. It stays where the user has turned it, until another year is shown by turning the
   * months.
   */
  private yearPageStart = decadeOf(this.panelYear);

  get panelYear(): number {
    return firstOfMonthSince1900(this.month).year;
  }

  get title(): string {
    if (!this.isYearPageShown) return `${this.panelYear}年`;
    return `${this.yearPageStart}–${this.yearPageStart + tileCount - 1}`;
  }

  /** The tile that the Tab key finds. */
  get tabStop(): number {
    return this.isYearPageShown ? this.year : this.month;
  }

  get tiles(): readonly PanelTile[] {
    const places = Array.from({ length: tileCount }, (_, place) => place);
    if (this.isYearPageShown) return places.map(place => this.yearTile(this.yearPageStart + place));
    return places.map(place => this.monthTile(this.month - (this.month % tileCount) + place));
  }

  get hasPrevious(): boolean {
    return (this.isYearPageShown ? this.yearPageStart : this.panelYear) > firstCalendarYear;
  }

  get hasNext(): boolean {
    const last = this.isYearPageShown ? this.yearPageStart + tileCount - 1 : this.panelYear;
    return last < lastCalendarYear;
  }

  toggleYearPage(): void {
    this.update(() => {
      this.isYearPageShown = !this.isYearPageShown;
      this.year = this.panelYear;
    });
  }

  /** Turns to the next year, or the next twelve, with 1, and to the ones before with -1. */
  turn(step: 1 | -1): void {
    this.update(() => this.moveBy(step * tileCount));
  }

  choose(tile: number): void {
    if (!this.isYearPageShown) {
      this.props.onMonthPicked(firstOfMonthSince1900(tile));
      return;
    }
    this.update(() => {
      this.isYearPageShown = false;
      this.month += (tile - this.panelYear) * tileCount;
      this.focusMoves += 1;
    });
  }

  /** Takes a key. False when it does not lead to another tile. */
  press(key: string, columnCount: number): boolean {
    const steps: Readonly<Record<string, number>> = {
      ArrowLeft: -1,
      ArrowRight: 1,
      ArrowUp: -columnCount,
      ArrowDown: columnCount,
      PageUp: -tileCount,
      PageDown: tileCount,
    };
    const step = steps[key];
    if (step === undefined) return false;
    this.update(() => {
      this.moveBy(step);
      this.focusMoves += 1;
    });
    return true;
  }

  private moveBy(tiles: number): void {
    if (!this.isYearPageShown) {
      const { panelYear } = this;
      this.month = Math.min(Math.max(this.month + tiles, 0), monthCount - 1);
      if (this.panelYear !== panelYear) this.yearPageStart = decadeOf(this.panelYear);
      return;
    }
    this.year = Math.min(Math.max(this.year + tiles, firstCalendarYear), lastCalendarYear);
    this.yearPageStart += Math.floor((this.year - this.yearPageStart) / tileCount) * tileCount;
  }

  private monthTile(index: number): PanelTile {
    const { initialMonth, today } = this.props;
    const { year, month } = firstOfMonthSince1900(index);
    const isMonthOf = (day: DateTime) => day.year === year && day.month === month;
    return {
      value: index,
      label: `${month}月`,
      isSelected: isMonthOf(initialMonth),
      isCurrent: isMonthOf(today),
      isEnabled: true,
    };
  }

  private yearTile(year: number): PanelTile {
    return {
      value: year,
      label: String(year),
      isSelected: year === this.panelYear,
      isCurrent: year === this.props.today.year,
      isEnabled: year >= firstCalendarYear && year <= lastCalendarYear,
    };
  }
}

function decadeOf(year: number): number {
  return Math.floor(year / 10) * 10;
}
