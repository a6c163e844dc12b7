import { lanesOf } from '../../../../calendar_ui/time_grid/timed_tiles.ts';
import type { WidgetSpan } from '../widget_content.ts';

const daysPerWeek = 7;

export interface WeekBar {
  readonly span: WidgetSpan;
  /** From 0. */
  readonly column: number;
  readonly dayCount: number;
  readonly lane: number;
  readonly beginsEarlier: boolean;
  readonly endsLater: boolean;
}

/** The bars of some days, all on lanes of their own. What lasts for days stands above what is on one of them. */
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
  // Days share their width as the items of a day share its time.
  const lanes = lanesOf(pieces.map(({ column, dayCount: minutes }) => ({ from: column, minutes })));
  return pieces.map((piece, index) => ({ ...piece, lane: lanes[index] ?? 0 }));
}
