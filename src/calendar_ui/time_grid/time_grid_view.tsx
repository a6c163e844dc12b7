/*
 * Draws the time grid: a head with the names of the days and the room above the hours, and below
 * it the axis, a column for each drawn day and the line of the present time. TimeGridState holds
 * the places and heights, and the view reads them anew on each render. useGridHands connects the
 * element of the grid with that state, and what is held by hand is drawn over the head and the
 * columns through the same columnOf, so that it keeps to the days.
 */
import { type CSSProperties, useContext, useRef } from 'react';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import scrollStyles from '../../ui_common/scroll/scrolled_grid.module.css';
import { ScrolledGrid } from '../../ui_common/scroll/scrolled_grid.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import type { CalendarViewProps } from '../page/registered_view.tsx';
import { HandDays, HandTiles } from './by_hand/hand_tiles.tsx';
import { useGridHands } from './by_hand/use_grid_hands.tsx';
import { DayColumn } from './day_column.tsx';
import { NowLine, TimeAxis } from './time_axis.tsx';
import { TimeGridState } from './time_grid.ts';
import type { TimeGridControl } from './time_grid_control.ts';
import styles from './time_grid_view.module.css';
import { isAboveHours, minutesOfLine } from './timed_tiles.ts';
import { WeekHead } from './week_head.tsx';
import { WeekStrip } from './week_strip.tsx';

type TimeGridProps = Pick<
  CalendarViewProps<TimeGridControl>,
  'control' | 'selection' | 'filter' | 'actions' | 'embedded'
>;

/** Days side by side with their hours, to be scrolled in all directions. */
export function TimeGridView(props: TimeGridProps) {
  const { control, selection, filter, actions, embedded } = props;
  const services = useContext(ServicesContext);
  const state = useViewState(TimeGridState, { services, control, selection, embedded });
  const grid = useRef<HTMLDivElement>(null);
  useGridHands({ grid, state, filter, actions });
  const { strip, hands, textScale, daysHeight, allDayHeight, headHeight } = state;
  const { dayCount } = strip;
  const lineMinutes = minutesOfLine(state.hourHeight, textScale);
  const drawn = useNotifier(strip, () => strip.drawn);
  // The value is not used here: the call is there to draw again when the first day changes.
  useNotifier(strip, () => strip.firstDay);
  const { weekStart } = useService(appSettingsKey);
  // Needed for turnsPages below, which is read from the state and turns false for a single day
  // while something is dragged.
  useNotifier(hands.isBusy);
  const columnOf = (day: number) => state.columnOf(day);
  const head = (
    <>
      <div className={styles.border} />
      <Corner state={state} />
      {weeksOf(drawn, weekStart)
        .flatMap(week => state.rowsOfWeek(week))
        .map(({ first, count }) => {
          // A piece never reaches across a fold, so its days are equally wide and the width of the
          // first one serves for all of them.
          const { left, width: columnWidth } = columnOf(first);
          return (
            <div
              key={first}
              className={styles.week}
              style={{ left, width: 7 * columnWidth, height: headHeight }}
            >
              <WeekHead
                {...{ first, count, dayCount, columnWidth, daysHeight, allDayHeight, textScale }}
                {...{ selection, filter, actions, hands }}
                onDayPressed={state.pressDay(actions.onDayPressed)}
              />
            </div>
          );
        })}
      <HandDays hands={hands} columnOf={columnOf} />
      {!embedded && <div className={styles.handle} data-edge="above" />}
    </>
  );
  // The strip of weeks gets the page's own onDayPressed, while the head gets the one wrapped by
  // pressDay, which also chooses the day and remembers a press during scrolling.
  return (
    <div className={styles.view} style={{ '--above': `${daysHeight}px` } as CSSProperties}>
      {dayCount < 7 && (
        <WeekStrip {...{ selection, dayCount, control }} onDayEntered={actions.onDayPressed} />
      )}
      <ScrolledGrid grid={grid} state={state} rowCount={24} turnsPages={state.turnsPages} head={head}>
        <TimeAxis hands={hands} lineMinutes={lineMinutes} />
        {daysOf(drawn).map(day => (
          <div key={day} data-column={day} className={scrollStyles.day} style={columnOf(day)}>
            <DayColumn {...{ day, columnWidth: columnOf(day).width, lineMinutes, filter, actions, hands }} />
          </div>
        ))}
        <NowLine state={state} />
        <HandTiles hands={hands} columnOf={columnOf} />
      </ScrolledGrid>
    </div>
  );
}

/**
 * Listens to the strip and the preview by itself, so that a new week number or drag target need
 * not draw the whole grid again. The number is an empty string when weeks are not shown, and then
 * the label stays empty too.
 */
function Corner({ state }: { readonly state: TimeGridState }) {
  const week = useNotifier(state.strip, () => state.weekNumber);
  const { preview } = state.hands;
  const isTarget = useNotifier(preview, () => preview.value !== null && isAboveHours(preview.value.entry));
  return (
    <div className={`${scrollStyles.axis} ${styles.corner}`}>
      <span>{week && `${week}周`}</span>
      <span className={isTarget ? styles.target : undefined}>全天</span>
    </div>
  );
}

/**
 * Both ends are included: 5 to 7 gives 5, 6 and 7. A last day before the first gives an empty
 * list.
 */
function daysOf({ first, last }: { readonly first: number; readonly last: number }): readonly number[] {
  return Array.from({ length: last - first + 1 }, (_, index) => first + index);
}

/** The first days of the weeks in which the days lie. */
function weeksOf(
  days: { readonly first: number; readonly last: number },
  weekStart: number,
): readonly number[] {
  const weekOf = (day: number) => firstDayOfWeek(DateTime.ofEpochDay(day), weekStart).epochDay;
  const first = weekOf(days.first);
  // Both are first days of weeks, so their distance is a multiple of 7. With weeks beginning at 0
  // and 7, the days 3 to 8 give a distance of 7, hence two weeks: 0 and 7. The first may lie
  // before the days asked for.
  return Array.from({ length: (weekOf(days.last) - first) / 7 + 1 }, (_, index) => first + 7 * index);
}
