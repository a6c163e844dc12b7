import { memo } from 'react';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { useTextMeasure } from '../../ui_common/text_measure/use_text_measure.tsx';
import { type BarGrid, layOutBars } from './bar_layout.ts';
import { hiddenLabel } from './bar_texts.ts';
import { EventBar } from './event_bar.tsx';
import styles from './month_bars.module.css';
import { type MonthBarsNeeds, MonthBarsState } from './month_bars.ts';

interface MonthBarsProps {
  readonly entries: readonly ViewEntry[];
  readonly grid: BarGrid;
  /** In pixels. */
  readonly rowHeight: number;
  /** What the day's number and its marks take of a cell. */
  readonly cellHeaderHeight: number;
}

/** The items of a month as bars, to be laid over its cells. */
export const MonthBars = memo(function MonthBars({
  entries,
  grid,
  rowHeight,
  cellHeaderHeight,
}: MonthBarsProps) {
  const state = useViewState<MonthBarsNeeds, MonthBarsState>(MonthBarsState, {
    settings: useService(appSettingsKey),
    ticker: useService(tickerKey),
    clock: useService(deviceKey).clock,
  });
  const rows = layOutBars(entries, grid, useTextMeasure());
  return rows.map(({ firstDay, bars, hidden }, row) => (
    <ul
      key={firstDay}
      className={styles.row}
      style={{ top: row * rowHeight + cellHeaderHeight, height: rowHeight - cellHeaderHeight }}
    >
      {bars.map(bar => (
        <EventBar
          key={`${bar.entry.id} ${bar.column}`}
          {...bar}
          isCompact={grid.isCompact}
          colorMode={state.colorMode}
          isDimmed={state.isDimmed(bar.entry)}
        />
      ))}
      {hidden.map(({ column, count }) => (
        <li
          key={column}
          className={styles.hidden}
          style={{ gridArea: `${grid.laneCount} / ${column + 1}` }}
          aria-label={hiddenLabel(firstDay + column, count)}
        >
          +{count}项
        </li>
      ))}
    </ul>
  ));
});
