import type { AppSettings } from '../../app_state/settings/app_settings.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { monthHeaderHeight, monthPageDays } from '../../month_grid/grid/month_layout.ts';
import type { MonthPageOptions } from '../../month_grid/grid/month_page_options.ts';

/** Height of the month above the cards, until it is pulled taller. */
export const baseMonthHeight = 336;

/** How much taller the month can be pulled: its last week then ends where the page does. */
export function maxExtension(roomHeight: number): number {
  return Math.max(0, roomHeight - baseMonthHeight);
}

/** Where a month comes to rest when it is let go at `extension`. `velocity` is in pixels a second, downwards. */
export function restingExtension(extension: number, largest: number, velocity: number): number {
  if (extension < 0.3 * largest) return 0;
  if (extension > 0.7 * largest) return largest;
  if (Math.abs(velocity) > 500) return velocity > 0 ? largest : 0;
  return extension < largest / 2 ? 0 : largest;
}

export interface MonthRows {
  /** Height of the rows with their header. It may be a few pixels less than the room for them. */
  readonly height: number;
  readonly rowHeight: number;
  /** Distance from the top of the month to the week of the date. */
  readonly weekRowOffset: number;
}

/** Places the rows at whole pixels, so that the pinned week lies exactly over the one in the month. */
export function monthRows(
  date: DateTime,
  height: number,
  settings: AppSettings,
  options: MonthPageOptions,
): MonthRows {
  const { firstCell, rowCount } = monthPageDays(date, settings, options);
  const header = monthHeaderHeight(settings, options);
  const rowHeight = Math.max(0, Math.floor((height - header) / rowCount));
  const row = Math.floor((date.epochDay - firstCell) / 7);
  return {
    height: header + rowCount * rowHeight,
    rowHeight,
    weekRowOffset: header + row * rowHeight,
  };
}

interface ScrolledPage {
  readonly offset: number;
  readonly isScrollingDown: boolean;
  readonly rows: MonthRows;
  readonly largestOffset: number;
}

/** Where a page that has stopped within its month scrolls on to: the whole month, or its week alone. Null: it stays. */
export function snapTarget({ offset, isScrollingDown, rows, largestOffset }: ScrolledPage): number | null {
  if (offset <= 8 || offset >= baseMonthHeight + 50) return null;
  const target = isScrollingDown ? Math.min(pinnedOffset(rows), largestOffset) : 0;
  return Math.abs(target - offset) < 5 ? null : target;
}

/** How far the page is scrolled when the cards begin right below the pinned week. */
export function pinnedOffset({ rowHeight, weekRowOffset }: MonthRows): number {
  return Math.max(weekRowOffset, baseMonthHeight - rowHeight);
}
