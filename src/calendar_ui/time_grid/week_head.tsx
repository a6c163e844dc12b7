/*
 * Draws the top of a week: the names of the days, and below them bars for the items that stand
 * above the hours. `GridDaysState` supplies the entries of the days shown here. The names get all
 * of them, the bars only those that `isAboveHours` picks. Grid and bar items are memoised, so that
 * `MonthBars` gets the same objects until something they are made from changes.
 */
import { memo, useContext, useMemo } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import type { AgendaFilter } from '../../events/range/agenda_filter.ts';
import { placeEntry } from '../../events/range/placed_item.ts';
import { barLaneCount } from '../../month_grid/bars/bar_layout.ts';
import { MonthBars } from '../../month_grid/bars/month_bars.tsx';
import type { DaySelection } from '../../month_grid/grid/day_selection.ts';
import type { MonthPageActions } from '../../month_grid/grid/month_page_options.ts';
import type { Anchor } from '../../ui_common/menus/menu_place.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { GridHands } from './by_hand/grid_hands.ts';
import { DayTitles } from './day_titles.tsx';
import { GridDaysState } from './grid_days.ts';
import { isAboveHours } from './timed_tiles.ts';
import { WeekDays } from './week_days.tsx';

interface WeekHeadProps {
  /** The first day as `epochDay`. */
  readonly first: number;
  /** How many days of the week stand here. Beside a fold they are not all. */
  readonly count: number;
  /** How many days are in sight. */
  readonly dayCount: number;
  /** Width of a day in pixels. */
  readonly columnWidth: number;
  /**
   * The bars start one pixel below this height. `WeekDays` is not given it and takes its own from
   * `weekDaysLayout`, so the two must agree or bars and names would overlap or drift apart.
   */
  readonly daysHeight: number;
  /**
   * Room for the bars below the names. It decides how many lanes they get.
   */
  readonly allDayHeight: number;
  readonly textScale: number;
  readonly selection: DaySelection;
  readonly filter: AgendaFilter;
  readonly actions: MonthPageActions;
  readonly hands: GridHands;
  readonly onDayPressed?: ((day: DateTime, cell: Anchor) => void) | undefined;
}

/** The part of a week above the hours: the names of its days, and what lasts all day or longer. */
export const WeekHead = memo(function WeekHead(props: WeekHeadProps) {
  const { first, count, dayCount, columnWidth, daysHeight, allDayHeight, textScale, filter, actions } = props;
  const services = useContext(ServicesContext);
  // Loads `count` days, not the `dayCount` in sight: with 3 of 7 days standing here, only those 3
  // are asked for, though the names are still drawn as for a week.
  const state = useViewState(GridDaysState, { services, first, dayCount: count, filter });
  // At least one lane is kept, even when the height has room for none. The limit for compact bars
  // grows with the text: a column of 150 pixels is compact at scale 2, where the limit is 200, but
  // not at scale 1.
  const grid = useMemo(() => {
    const laneCount = barLaneCount({ width: columnWidth, height: allDayHeight }, textScale);
    return {
      ...{
        firstDay: first,
        rowCount: 1,
        days: { first, last: first + count - 1 },
        laneCount: Math.max(laneCount, 1),
      },
      ...{ cellWidth: columnWidth, isCompact: columnWidth < 100 * textScale, columnsInSight: dayCount },
    };
  }, [first, count, dayCount, columnWidth, allDayHeight, textScale]);
  const { entries } = state;
  // `tilesOfDay` leaves out entries by this same test, so an item is either a bar here or a tile
  // among the hours, not both. A change to the rule has to stay shared.
  const above = useMemo(() => entries.filter(isAboveHours).map(placeEntry), [entries]);
  return (
    <>
      {dayCount === 7 ? (
        <WeekDays
          first={first}
          count={count}
          columnWidth={columnWidth}
          selection={props.selection}
          markedCount={1}
          isAllInSight
          onDayPressed={props.onDayPressed}
          entries={state.entries}
        />
      ) : (
        <DayTitles first={first} columnWidth={columnWidth} height={daysHeight} />
      )}
      <MonthBars
        items={above}
        grid={grid}
        rowHeight={daysHeight + allDayHeight}
        cellHeaderHeight={daysHeight + 1}
        actions={actions}
        hands={props.hands}
      />
    </>
  );
});
