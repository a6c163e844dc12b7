/*
 * Draws the items of a month as one list of bars per week, each with its handles and the counts of
 * what found no lane. The layout is memoized, while dimming, colors and the highlight are read at
 * each drawing. The component is memoized too, so apart from new props it draws anew only through
 * its hooks: settings and time, text measure, highlight, and the turns in which further rows
 * appear.
 */
import { memo, useEffect, useMemo, useState } from 'react';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { highlightedOccurrenceKey } from '../../events/range/highlighted_occurrence.ts';
import type { PlacedEntry } from '../../events/range/placed_item.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { whenIdle } from '../../ui_common/scroll/when_idle.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { useTextMeasure } from '../../ui_common/text_measure/use_text_measure.tsx';
import { BarHandles } from '../by_hand/bar_handles.tsx';
import type { ItemHands } from '../by_hand/item_hands.ts';
import type { MonthPageActions } from '../grid/month_page_options.ts';
import { type BarGrid, isLaneShared, layOutBars, type RowSpan } from './bar_layout.ts';
import { hiddenLabel, shownTexts } from './bar_texts.ts';
import { EventBar } from './event_bar.tsx';
import styles from './month_bars.module.css';
import { type MonthBarsNeeds, MonthBarsState } from './month_bars.ts';

interface MonthBarsProps {
  readonly items: readonly PlacedEntry[];
  readonly grid: BarGrid;
  /** The height of a week, in pixels. */
  readonly rowHeight: number;
  /** What the day's number and its marks take of this height. */
  readonly cellHeaderHeight: number;
  /** The only rows that have their bars from the start; the others follow one by one. If not said, all have. */
  readonly firstRows?: RowSpan | null;
  readonly actions?: MonthPageActions | undefined;
  readonly hands?: ItemHands | undefined;
  /** An item that stands above all others. */
  readonly firstEntry?: ViewEntry | null;
}

/** The items of a month as bars, to be laid over its cells. */
export const MonthBars = memo(function MonthBars({
  items,
  grid,
  rowHeight,
  cellHeaderHeight,
  firstRows,
  actions = {},
  hands,
  firstEntry = null,
}: MonthBarsProps) {
  const state = useViewState<MonthBarsNeeds, MonthBarsState>(MonthBarsState, {
    settings: useService(appSettingsKey),
    ticker: useService(tickerKey),
    clock: useService(deviceKey).clock,
  });
  const text = useTextMeasure();
  // Needed only as a dependency of the memo below, which would otherwise keep lanes laid out for
  // earlier text widths.
  const { value: textRevision } = text.revision;
  // biome-ignore lint/correctness/useExhaustiveDependencies: the measure is the same one, but it answers anew.
  const rows = useMemo(
    () => layOutBars(items, grid, text, firstEntry),
    [items, grid, text, firstEntry, textRevision],
  );
  // Settles both the look and the wording of a count: in a shared lane it stands at the end as
  // "+3", otherwise it reads "+3项".
  const isShared = isLaneShared(grid, text.textScale);
  const hiddenStyle = isShared ? `${styles.hidden} ${styles.atEnd}` : styles.hidden;
  const isDrawn = useRowsInTurn(grid.rowCount, firstRows);
  const highlighted = useService(highlightedOccurrenceKey);
  // The result is dropped: the call is there so that a change of the highlight draws the bars
  // again, where `holds` is asked for each one.
  useNotifier(highlighted);
  // Any of these may be missing. Without `onItemMoved` there are no handles, and without
  // `onHiddenPressed` a count does not look pressable and a click on it does nothing.
  const { onItemPressed, onItemMoved, onHiddenPressed } = actions;
  // A row whose turn has not come gives false, which React draws as nothing. The top comes from
  // the row's own index, so no placeholder is needed: with rows of 100 and a header of 30, row 2
  // starts at 230 and is 70 high.
  return rows.map(
    ({ firstDay, bars, hidden }, row) =>
      isDrawn(row) && (
        <ul
          key={firstDay}
          className={styles.row}
          style={{ top: row * rowHeight + cellHeaderHeight, height: rowHeight - cellHeaderHeight }}
        >
          {bars.map(bar => (
            <EventBar
              key={`${bar.entry.id} ${bar.column}`}
              {...bar}
              {...shownTexts(bar, grid, text)}
              day={firstDay + bar.column}
              isCompact={grid.isCompact}
              keepsTitleInSight={grid.columnsInSight !== undefined}
              colorMode={state.colorMode}
              isDimmed={state.isDimmed(bar.entry)}
              isHighlighted={highlighted.holds(bar.entry)}
              onPressed={bar.entry === firstEntry ? undefined : onItemPressed}
            />
          ))}
          {hands && onItemMoved && <BarHandles hands={hands} bars={bars} />}
          {hidden.map(({ column, count }) => (
            // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard opens the list at its day.
            <li
              key={column}
              className={onHiddenPressed ? `${hiddenStyle} ${styles.pressable}` : hiddenStyle}
              style={{ gridArea: `${grid.laneCount} / ${column + 1}` }}
              aria-label={hiddenLabel(firstDay + column, count)}
              onClick={event =>
                onHiddenPressed?.(DateTime.ofEpochDay(firstDay + column), event.currentTarget)
              }
              onContextMenu={event => event.preventDefault()}
            >
              {isShared ? `+${count}` : `+${count}项`}
            </li>
          ))}
        </ul>
      ),
  );
});

/** Tells whether a row is drawn by now. */
function useRowsInTurn(rowCount: number, firstRows: RowSpan | null = null) {
  const first = firstRows ?? { first: 0, last: rowCount };
  // Rows below this number have had their turn; it only grows.
  const [count, setCount] = useState(0);
  const isFirst = (row: number) => row >= first.first && row <= first.last;
  let next = count;
  // Skips rows that are drawn already, so that no idle turn is spent on them. With 6 rows, of
  // which 2 and 3 come first, the turns go to 0, 1, 4 and 5.
  while (next < rowCount && isFirst(next)) next++;
  // Each turn raises `next`, which runs the effect again for the following row, until `next`
  // reaches `rowCount`. What whenIdle returns serves as the cleanup of the effect.
  useEffect(() => (next < rowCount ? whenIdle(() => setCount(next + 1)) : undefined), [next, rowCount]);
  return (row: number) => row < next || isFirst(row);
}
