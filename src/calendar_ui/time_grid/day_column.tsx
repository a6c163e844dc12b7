import { memo, useContext } from 'react';
import { deviceKey, tickerKey } from '../../app_state/device_services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import { highlightedOccurrenceKey } from '../../events/range/highlighted_occurrence.ts';
import { hiddenLabel } from '../../month_grid/bars/bar_texts.ts';
import { type MonthBarsNeeds, MonthBarsState } from '../../month_grid/bars/month_bars.ts';
import type { MonthPageActions } from '../../month_grid/grid/month_page_options.ts';
import { usePalette } from '../../ui_common/look/app_theme_provider.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { useTextMeasure } from '../../ui_common/text_measure/use_text_measure.tsx';
import type { GridHands } from './by_hand/grid_hands.ts';
import { TileHandles } from './by_hand/tile_handles.tsx';
import styles from './day_column.module.css';
import { GridDaysState } from './grid_days.ts';
import { TimedItemTile, tileStyle } from './timed_item_tile.tsx';
import { type TimedTile, tilesOfDay } from './timed_tiles.ts';

/** The least width of an item in pixels, which shows one character. Narrower ones cannot be read. */
const leastLaneWidth = 13;
/**
 * From which width on a tile shows more: a time below the title, dots where a line is cut (after five characters), the
 * end of the time, and the icon before it.
 */
const leastWidth = { narrow: 34, dots: 58, wide: 68, clock: 82 };

interface DayColumnProps {
  /** The day as `epochDay`. */
  readonly day: number;
  /** Width of the column in pixels. */
  readonly columnWidth: number;
  /** How many minutes are as high as a line of text. */
  readonly lineMinutes: number;
  readonly filter: AgendaFilter;
  readonly actions: MonthPageActions;
  readonly hands: GridHands;
}

/** What is on one day, at its hours. */
export const DayColumn = memo(function DayColumn({
  day,
  columnWidth,
  lineMinutes,
  filter,
  actions,
  hands,
}: DayColumnProps) {
  const services = useContext(ServicesContext);
  const settings = useService(appSettingsKey);
  const state = useViewState(GridDaysState, { services, first: day, dayCount: 1, filter });
  const look = useViewState<MonthBarsNeeds, MonthBarsState>(MonthBarsState, {
    settings,
    ticker: useService(tickerKey),
    clock: useService(deviceKey).clock,
  });
  const highlighted = useService(highlightedOccurrenceKey);
  useNotifier(highlighted);
  const { textScale } = useTextMeasure();
  const palette = usePalette();
  const mostLanes = Math.max(Math.floor(columnWidth / (leastLaneWidth * textScale)), 2);
  const { tiles, hidden } = tilesOfDay(state.entries, day, { mostLanes, leastMinutes: lineMinutes });
  const widthOf = ({ laneSpan, laneCount }: TimedTile) => (columnWidth * laneSpan) / laneCount / textScale;
  const roomOf = (tile: TimedTile) => {
    const width = widthOf(tile);
    return width < leastWidth.narrow ? 'tiny' : width < leastWidth.wide ? 'narrow' : 'wide';
  };
  const { onItemPressed, onHiddenPressed } = actions;
  return (
    <ul className={styles.tiles}>
      {tiles.map(tile => (
        <TimedItemTile
          key={tile.entry.id}
          {...tile}
          room={roomOf(tile)}
          hasDots={widthOf(tile) >= leastWidth.dots}
          hasClock={widthOf(tile) >= leastWidth.clock}
          isLow={tile.minutes < 2 * lineMinutes}
          palette={palette}
          colorMode={look.colorMode}
          isDimmed={look.isDimmed(tile.entry)}
          isHighlighted={highlighted.holds(tile.entry)}
          showsDescription={settings.weekViewShowDescription}
          showsLocation={settings.weekViewShowLocation}
          showsTime={settings.weekViewShowTime}
          onPressed={onItemPressed}
        />
      ))}
      {hidden.map(({ count, ...place }) => (
        // biome-ignore lint/a11y/useKeyWithClickEvents: the keyboard opens the list at its day.
        <li
          key={place.from}
          className={styles.hidden}
          style={tileStyle(place)}
          aria-label={hiddenLabel(day, count)}
          onClick={event => onHiddenPressed?.(DateTime.ofEpochDay(day), event.currentTarget)}
        >
          +{count}
        </li>
      ))}
      {actions.onItemMoved && <TileHandles hands={hands} tiles={tiles} />}
    </ul>
  );
});
