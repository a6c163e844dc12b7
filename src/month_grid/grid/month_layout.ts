import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { DaySpan } from '../../events/store/day_changes.ts';
import type { TextMeasure } from '../../ui_common/text_measure/text_measure.ts';
import { dayCellMetrics } from '../cell/day_cell_metrics.ts';
import { monthGeometry } from '../month_geometry.ts';
import type { MonthPageOptions } from './month_page_options.ts';

/** Where everything stands on a month's page, in pixels. */
export interface MonthLayout {
  readonly rowCount: number;
  /** Left of the days, for the numbers of the weeks. */
  readonly gutterWidth: number;
  /** Above the days, for the name of the month. */
  readonly stripHeight: number;
  readonly cellWidth: number;
  readonly rowHeight: number;
  /** Too narrow for the number and the label of a day side by side. */
  readonly isCompact: boolean;
  /** Of the number and the label at the top of each cell. */
  readonly headHeight: number;
  /** Of the box around the number, and the label where it stands below. */
  readonly markerSize: number;
}

/** Which days have their place on a month's page, by their `epochDay`. */
export interface MonthPageDays {
  /** Of the first cell, which may stay empty. */
  readonly firstCell: number;
  readonly rowCount: number;
  readonly shown: DaySpan;
  readonly month: DaySpan;
  /** Those that show their items. */
  readonly withItems: DaySpan;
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
  const shown = { first: hasOthers ? firstCell : first, last: hasOthers ? lastCell : Math.min(last, lastCell) };
  return {
    firstCell,
    rowCount: rows,
    shown,
    month: { first, last },
    withItems: { first: weekCount === undefined ? first : firstCell, last: Math.min(last, lastCell) },
  };
}

/** Of the strip above the days. */
export function monthHeaderHeight(
  settings: Pick<AppSettings, 'showMonthHeader'>,
  { showsHeader = settings.showMonthHeader }: MonthPageOptions = {},
): number {
  return showsHeader ? 48 : 12;
}

/** The columns of the days begin to the right of it. */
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
  rowCount: number,
  settings: AppSettings,
  text: TextMeasure,
  options: MonthPageOptions = {},
): MonthLayout {
  const gutterWidth = weekNumberWidth(width, settings, options);
  const stripHeight = monthHeaderHeight(settings, options);
  const cellWidth = (width - gutterWidth) / 7;
  const rowHeight = Math.max(0, height - stripHeight) / rowCount;
  const isCompact = cellWidth < 100 * text.textScale;
  const { dayFontSize = settings.dayFontSize, lunarFontSize = settings.lunarFontSize } = options;
  const metrics = dayCellMetrics(
    { dayFontSize, lunarFontSize, calendarFontWeightIndex: settings.calendarFontWeightIndex },
    text,
  );
  const boxSize = Math.max(24, metrics.dayNumberWidth + 4, metrics.dayNumberLineHeight + 4);
  return {
    rowCount,
    gutterWidth,
    stripHeight,
    cellWidth,
    rowHeight,
    isCompact,
    headHeight: isCompact ? metrics.stackedHeaderHeight : boxSize + 4,
    markerSize: isCompact ? metrics.stackedHeaderHeight : boxSize,
  };
}
