import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import type { DaySpan } from '../../storage/day_changes.ts';
import type { TextMeasure } from '../../ui_common/text_measure/text_measure.ts';
import { barLaneCount, type RowSpan } from '../bars/bar_layout.ts';
import { dayCellMetrics, dayNumberWeight } from '../cell/day_cell_metrics.ts';
import { calendarDays, firstOfMonthSince1900, monthGeometry } from '../month_geometry.ts';
import type { MonthPageOptions } from './month_page_options.ts';

/** Where everything stands on a month's page, in pixels. */
export interface MonthLayout {
  /** The width of what stands left of the days: the numbers of the weeks. */
  readonly gutterWidth: number;
  /** The height of the strip above the days, which has the name of the month. */
  readonly stripHeight: number;
  /** Where the name of the month begins, above its 1st. Null where the user wants none. */
  readonly titleLeft: number | null;
  readonly cellWidth: number;
  readonly rowHeight: number;
  /** Whether cells are too narrow for the number and the label of a day side by side. */
  readonly isCompact: boolean;
  /** The height of the number and the label at the top of each cell; a narrow day without bars has nothing else. */
  readonly headHeight: number;
  /** How many bars fit below. Without any there are dots. */
  readonly laneCount: number;
  /** Whether narrow days keep room for dots below their texts, in place of bars. */
  readonly hasDots: boolean;
  /** The size of the box around the number, and the label where it stands below. */
  readonly markerSize: number;
  /** Text sizes as designed, before the user's own text size. */
  readonly dayFontSize: number;
  readonly lunarFontSize: number;
  readonly dayWeight: number;
  readonly todayWeight: number;
  /** How much smaller the texts of a narrow day become that has three of them, to stay inside the marker. */
  readonly ticketFit: number;
  /** The radius of the marker's corners, as style sheets take it. */
  readonly markerRadius: string;
  /** Whether lines stand between weeks, or around every day. */
  readonly lines: 'none' | 'weeks' | 'days';
}

/** Which days have their place on a month's page, by their `epochDay`. */
export interface MonthPageDays {
  /** The day of the first cell, which may stay empty. */
  readonly firstCell: number;
  readonly rowCount: number;
  readonly shown: DaySpan;
  readonly month: DaySpan;
  /** The days that show their items. */
  readonly withItems: DaySpan;
}

/** The largest size of the numbers that the user can set, and that of a new user. */
const [largestDayFontSize, usualDayFontSize] = [20, 16];
/** Pixels that a cell needs for the label beside the number: as a rule, and where rows are low. */
const [usualWidthBeside, leastWidthBeside] = [100, 80];
/** Pixels above and below the marker together. */
const headGap = 4;
const usualRowCount = 5;
/** The height of the label for train tickets, with what keeps it apart, in pixels. */
const tallestTicket = 11;

type HeaderSettings = Pick<AppSettings, 'showMonthHeader'>;

/** A part of a month's page, in pixels from its top. */
export interface PixelSpan {
  readonly top: number;
  readonly bottom: number;
}

interface PageBox {
  readonly width: number;
  readonly height: number;
}

export function monthPageDays(
  month: DateTime,
  settings: Pick<AppSettings, 'weekStart' | 'showOtherMonthDates'>,
  options: MonthPageOptions = {},
): MonthPageDays {
  if (options.week) {
    const first = firstDayOfWeek(options.week, settings.weekStart).epochDay;
    const week = sharedDays({ first, last: first + 6 }, calendarDays);
    return { firstCell: first, rowCount: 1, shown: week, month: week, withItems: week };
  }
  const { firstDay, firstColumn, dayCount, rowCount } = monthGeometry(month, settings.weekStart);
  const { weekCount, lastDay, showsOtherMonths = settings.showOtherMonthDates } = options;
  const firstCell = firstDay.epochDay;
  const first = firstCell + firstColumn;
  const last = first + dayCount - 1;
  const rows = Math.max(
    weekCount ?? (showsOtherMonths ? 6 : rowCount),
    lastDay ? Math.ceil((lastDay.epochDay + 1 - firstCell) / 7) : 0,
  );
  const lastCell = firstCell + rows * 7 - 1;
  const hasOthers = showsOtherMonths || weekCount !== undefined;
  const shown = {
    first: hasOthers ? firstCell : first,
    last: hasOthers ? lastCell : Math.min(last, lastCell),
  };
  return {
    firstCell,
    rowCount: rows,
    shown: sharedDays(shown, calendarDays),
    month: { first, last },
    withItems:
      weekCount === undefined
        ? { first, last }
        : sharedDays({ first: firstCell, last: lastCell }, calendarDays),
  };
}

export function sharedDays(a: DaySpan, b: DaySpan): DaySpan {
  return { first: Math.max(a.first, b.first), last: Math.min(a.last, b.last) };
}

/** The height of the strip above the days. */
export function monthHeaderHeight(settings: HeaderSettings, options?: MonthPageOptions): number {
  if (showsHeader(settings, options)) return 48;
  // In a list the weeks of one month follow those of the other.
  return options?.weekCount === undefined ? 12 : 0;
}

function showsHeader(settings: HeaderSettings, options?: MonthPageOptions): boolean {
  return options?.showsHeader ?? settings.showMonthHeader;
}

/** The width of the week numbers. The columns of the days begin to the right of them. */
export function weekNumberWidth(
  pageWidth: number,
  settings: Pick<AppSettings, 'showWeeks'>,
  { showsWeekNumbers = true }: MonthPageOptions = {},
): number {
  if (!settings.showWeeks || !showsWeekNumbers) return 0;
  return pageWidth < 700 ? 18 : 30;
}

export function layOutMonth(
  { width, height }: PageBox,
  { rowCount, firstCell, month }: MonthPageDays,
  settings: AppSettings,
  text: TextMeasure,
  options: MonthPageOptions = {},
): MonthLayout {
  const gutterWidth = weekNumberWidth(width, settings, options);
  const stripHeight = monthHeaderHeight(settings, options);
  const cellWidth = (width - gutterWidth) / 7;
  // However large the user has set all texts, those of a day must stay apart.
  const largest = (share: number) => (cellWidth * share) / text.textScale;
  const chosenSize = options.dayFontSize ?? settings.dayFontSize;
  const dayFontSize =
    options.dayScale === undefined
      ? chosenSize * Math.min(1, largest(0.36) / usualDayFontSize)
      : settings.dayFontSize * Math.min(options.dayScale, largest(0.42) / largestDayFontSize);
  const lunarFontSize = Math.min(options.lunarFontSize ?? settings.lunarFontSize, largest(0.28));
  const { calendarFontWeightIndex } = settings;
  const metrics = dayCellMetrics({ dayFontSize, lunarFontSize, calendarFontWeightIndex }, text);
  const rowHeight = Math.max(0, height - stripHeight) / rowCount;
  const lanesBelow = (markerSize: number, height: number) => {
    const room = { width: cellWidth, height: height - markerSize - headGap };
    return options.showsDots ? 0 : barLaneCount(room, text.textScale);
  };
  const stacked = Math.min(metrics.stackedHeaderHeight, cellWidth - 2, rowHeight);
  const beside = 1.2 * metrics.dayNumberLineHeight;
  // In low rows a small label beside the number leaves room for what is on the day, in all months alike.
  const usualHeight = options.weekCount === undefined ? (rowHeight * rowCount) / usualRowCount : rowHeight;
  const isLow = lanesBelow(stacked, usualHeight) < 1 && lanesBelow(beside, usualHeight) > 0;
  const leastWidth = isLow ? leastWidthBeside : usualWidthBeside;
  const isCompact = cellWidth < leastWidth * text.textScale;
  const markerSize = Math.round(isCompact ? stacked : beside);
  const headHeight = markerSize + headGap;
  const laneCount = lanesBelow(markerSize, rowHeight);
  const hasDots = isCompact && laneCount < 1;
  const textsHeight = 1.1 * (dayFontSize + lunarFontSize) * text.textScale + tallestTicket;
  return {
    gutterWidth,
    stripHeight,
    titleLeft: showsHeader(settings, options) ? gutterWidth + (month.first - firstCell) * cellWidth : null,
    cellWidth,
    rowHeight,
    isCompact,
    headHeight: hasDots ? rowHeight : headHeight,
    laneCount,
    hasDots,
    markerSize,
    dayFontSize,
    lunarFontSize,
    dayWeight: dayNumberWeight(settings),
    todayWeight: dayNumberWeight(settings, 1),
    ticketFit: Math.min(1, (0.8 * markerSize) / textsHeight),
    markerRadius:
      settings.daySelectionShape === 'circle' ? '50%' : `${Math.min(Math.max(markerSize * 0.22, 6), 10)}px`,
    lines: options.showsLines === false ? 'none' : settings.showTableBorder ? 'days' : 'weeks',
  };
}

/** The least height of a month. In a lower one the texts of one week would cover those of the next. */
export function leastMonthHeight(
  width: number,
  settings: AppSettings,
  text: TextMeasure,
  options?: MonthPageOptions,
): number {
  const days = monthPageDays(firstOfMonthSince1900(0), settings, options);
  const { stripHeight, markerSize } = layOutMonth({ width, height: Infinity }, days, settings, text, options);
  return stripHeight + 6 * markerSize;
}

/** The weeks in sight, for the part of a page that is seen. */
export function rowsInSight({ top, bottom }: PixelSpan, { stripHeight, rowHeight }: MonthLayout): RowSpan {
  return {
    first: Math.floor((top - stripHeight) / rowHeight),
    last: Math.ceil((bottom - stripHeight) / rowHeight) - 1,
  };
}
