import { lanesOf } from '../../../../calendar_ui/time_grid/timed_tiles.ts';
import type { WidgetSpan } from '../widget_content.ts';

const daysPerWeek = 7;

export interface WeekBar {
  readonly span: WidgetSpan;
  /** Number of the first day, from 0. */
  readonly column: number;
  readonly dayCount: number;
  readonly lane: number;
  readonly beginsEarlier: boolean;
  readonly endsLater: boolean;
}

/** The bars of some days, each in a lane. What lasts for days stands above what is on one of them. */
export function barsOfDays(
  spans: readonly WidgetSpan[],
  firstDay: number,
  dayCount = daysPerWeek,
): readonly WeekBar[] {
  const pieces = spans
    .filter(({ firstDay: first, lastDay: last }) => last >= firstDay && first < firstDay + dayCount)
    .map(span => {
      const column = Math.max(span.firstDay - firstDay, 0);
      const lastColumn = Math.min(span.lastDay - firstDay, dayCount - 1);
      return {
        ...{ span, column, dayCount: lastColumn - column + 1 },
        beginsEarlier: span.firstDay < firstDay,
        endsLater: span.lastDay >= firstDay + dayCount,
      };
    })
    .sort((a, b) => a.column - b.column || b.dayCount - a.dayCount);
  // Bars share the width of a week as items share the length of a day, so days stand for minutes here.
  const lanes = lanesOf(pieces.map(({ column, dayCount: minutes }) => ({ from: column, minutes })));
  return pieces.map((piece, index) => ({ ...piece, lane: lanes[index] ?? 0 }));
}
