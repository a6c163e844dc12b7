import { type CSSProperties, type RefObject, useContext, useEffect, useLayoutEffect, useRef } from 'react';
import { flushSync } from 'react-dom';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import { glideScroll } from '../../month_grid/months/glide_scroll.tsx';
import { whenIdle } from '../../month_grid/when_idle.tsx';
import { ServicesContext, useService } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { useZoom } from '../../ui_common/zoom/use_zoom.tsx';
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
  const zoom = useZoom(state.zoomedAt);
  useScrolling(grid, state);
  useGridHands({ grid, state, filter, actions });
  const { strip, hands, textScale, daysHeight, allDayHeight, axisWidth } = state;
  const { columnWidth, dayCount } = strip;
  const lineMinutes = minutesOfLine(state.hourHeight, textScale);
  const drawn = useNotifier(strip, () => strip.drawn);
  const firstDay = useNotifier(strip, () => strip.firstDay);
  const { weekStart } = useService(appSettingsKey);
  const leftOf = (day: number) => axisWidth + (day - firstDay) * columnWidth;
  const lengths = {
    '--axis': `${axisWidth}px`,
    '--covered-left': `${axisWidth}px`,
    '--column': `${columnWidth}px`,
    '--days': `${dayCount * columnWidth}px`,
    '--above': `${daysHeight}px`,
  };
  return (
    <div className={styles.view}>
      {dayCount < 7 && <WeekStrip selection={selection} dayCount={dayCount} control={control} />}
      <div ref={zoom} className={styles.frame}>
        <div
          ref={grid}
          className={styles.grid}
          style={lengths as CSSProperties}
          onScroll={({ currentTarget }) => state.scrolled(currentTarget.scrollLeft, currentTarget.scrollTop)}
          onScrollEnd={() => state.rested()}
          onWheel={() => strip.interruptGlide()}
          onTouchStart={() => strip.interruptGlide()}
        >
          {columnWidth > 0 && (
            <div
              className={styles.strip}
              style={{ width: axisWidth + (2 * strip.reach + dayCount) * columnWidth }}
            >
              <div className={styles.head} style={{ height: state.headHeight }}>
                <Corner state={state} />
                {weeksOf(drawn, weekStart).map(week => (
                  <div
                    key={week}
                    className={styles.week}
                    style={{ left: leftOf(week), width: 7 * columnWidth, height: state.headHeight }}
                  >
                    <WeekHead
                      first={week}
                      {...{ dayCount, columnWidth, daysHeight, allDayHeight, textScale }}
                      {...{ selection, filter, actions }}
                      onDayPressed={state.pressDay(actions.onDayPressed)}
                    />
                  </div>
                ))}
                <HandDays hands={hands} leftOf={leftOf} />
                {!embedded && <div className={styles.handle} data-edge="above" />}
              </div>
              <div className={styles.hours} style={{ height: 24 * state.hourHeight }}>
                <TimeAxis hands={hands} />
                {daysOf(drawn).map(day => (
                  <div key={day} data-column={day} className={styles.day} style={{ left: leftOf(day) }}>
                    <DayColumn {...{ day, columnWidth, lineMinutes, filter, actions, hands }} />
                  </div>
                ))}
                <NowLine state={state} />
                <HandTiles hands={hands} leftOf={leftOf} />
              </div>
            </div>
          )}
        </div>
      </div>
    </div>
  );
}

function Corner({ state }: { readonly state: TimeGridState }) {
  const week = useNotifier(state.strip, () => state.weekNumber);
  const { preview } = state.hands;
  const isTarget = useNotifier(preview, () => preview.value !== null && isAboveHours(preview.value.entry));
  return (
    <div className={styles.corner}>
      <span>{week && `${week}周`}</span>
      <span className={isTarget ? styles.target : undefined}>全天</span>
    </div>
  );
}

/** The state says where the grid stands; the browser scrolls it when the user does. */
function useScrolling(grid: RefObject<HTMLDivElement | null>, state: TimeGridState): void {
  const { strip } = state;
  const jumpCount = useNotifier(strip, () => strip.jumpCount);
  const glideTarget = useNotifier(strip, () => strip.glideTarget);
  const inSight = useNotifier(strip, () => strip.inSight.first);
  const drawn = useNotifier(strip, () => strip.drawn);

  useLayoutEffect(() => {
    const element = grid.current;
    if (!element) return;
    // Drawn before the browser shows the grid in its new size.
    const observer = new ResizeObserver(() =>
      flushSync(() => state.layOut({ width: element.clientWidth, height: element.clientHeight })),
    );
    observer.observe(element);
    return () => observer.disconnect();
  }, [grid, state]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: the counts say that the place is to be taken again.
  useLayoutEffect(() => {
    if (grid.current) grid.current.scrollLeft = strip.offset;
  }, [strip, jumpCount]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: the same for the hours.
  useLayoutEffect(() => {
    if (grid.current) grid.current.scrollTop = state.topHour * state.hourHeight;
  }, [state, state.hourJumpCount]);

  useEffect(() => {
    if (!grid.current || glideTarget === null) return;
    const offset = (glideTarget - strip.firstDay) * strip.columnWidth;
    return glideScroll(grid.current, offset, 300, () => strip.endGlide(), 'scrollLeft');
  }, [grid, strip, glideTarget]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: each day that is drawn, or seen, asks for the next one.
  useEffect(
    () => (state.isZooming ? undefined : whenIdle(() => strip.drawNext())),
    [strip, state.isZooming, drawn, inSight],
  );
}

function daysOf({ first, last }: { readonly first: number; readonly last: number }): readonly number[] {
  return Array.from({ length: last - first + 1 }, (_, index) => first + index);
}

/** The first days of the weeks in which they lie. */
function weeksOf(
  days: { readonly first: number; readonly last: number },
  weekStart: number,
): readonly number[] {
  const weekOf = (day: number) => firstDayOfWeek(DateTime.ofEpochDay(day), weekStart).epochDay;
  const first = weekOf(days.first);
  return Array.from({ length: (weekOf(days.last) - first) / 7 + 1 }, (_, index) => first + 7 * index);
}
