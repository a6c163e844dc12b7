/*
 * Draws the days of a term as columns beside a period axis and ties them to a CourseWeekGridState,
 * which holds the days, the strip that is scrolled and the heights of the rows. Props flow into
 * that state, and its strip tells back which days to draw and which of them are in sight. One list
 * of columns feeds both the head and the body, so a day stands at the same place in each. Lessons
 * are asked for by whole weeks, and each column picks those of its own day.
 */
import { type ComponentType, useContext, useRef } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';
import scrollStyles from '../../ui_common/scroll/scrolled_grid.module.css';
import { ScrolledGrid } from '../../ui_common/scroll/scrolled_grid.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { useTermToday } from '../lessons/use_term_time.tsx';
import { CoursePeriodAxis } from './course_period_axis.tsx';
import styles from './course_week_grid.module.css';
import { CourseWeekGridState, type GridSizes } from './course_week_grid.ts';
import { DayHeader } from './day_header.tsx';
import { dragWeeks } from './drag_weeks.tsx';
import type { LessonTileProps, WeekGridProps } from './grid_props.ts';
import { LessonColumn } from './lesson_column.tsx';
import { useLessonKeys } from './use_lesson_keys.tsx';

interface CourseWeekGridProps extends WeekGridProps {
  /** How many days are in sight. */
  readonly columnCount: number;
  readonly sizes: GridSizes;
  readonly Tile: ComponentType<LessonTileProps>;
  /** Whether the window is wide: weeks are turned like pages, also by a mouse, and two clicks add a course. */
  readonly isWide?: boolean;
  readonly snapDays?: number | undefined;
  readonly onDayHeaderTap?: ((day: DateTime) => void) | undefined;
  /** Whether the only week stands for any: its days have no dates. */
  readonly isAnyWeek?: boolean;
}

/** All days of a term side by side, its periods below one another. */
export function CourseWeekGrid(props: CourseWeekGridProps) {
  const { term, lessonsBetween, display, actions, Tile, isWide = false, snapDays, onDayHeaderTap } = props;
  const { isAnyWeek = false, lessonsOnDaysOff } = props;
  const { showWeekends, week, onVisibleWeekChanged, zoom, onZoomCommitted, columnCount, sizes } = props;
  const services = useContext(ServicesContext);
  const state = useViewState(CourseWeekGridState, {
    services,
    term,
    showWeekends,
    columnCount,
    sizes,
    week,
    onVisibleWeekChanged,
    zoom,
    onZoomCommitted,
  });
  const grid = useRef<HTMLDivElement>(null);
  // The state opens a new strip when the days or the column count change, so the strip is taken
  // from the state at each drawing and must not be kept in a ref.
  const { strip } = state;
  const drawn = useNotifier(strip, () => strip.drawn);
  const firstInSight = useNotifier(strip, () => strip.inSight.first);
  const lastInSight = useNotifier(strip, () => strip.inSight.last);
  // A null target means that the strip is not gliding to a week.
  const isAtRest = useNotifier(strip, () => strip.glideTarget === null);
  const keys = useLessonKeys(grid, isAtRest);
  const today = useTermToday(term);
  // `drawn.last` is itself drawn, hence the + 1. With 5 to 9 drawn, the slice holds five days, and
  // the one at 2 has index 7 among all days. Places are counted over the whole term, so the index
  // in the slice would put the column too far left.
  const columns = state.days.slice(drawn.first, drawn.last + 1).map((day, at) => {
    const index = drawn.first + at;
    // Keys reach only the days in sight.
    const inert = index < firstInSight || index > lastInSight;
    const place = { inert, style: state.columnOf(index) };
    // The days of one week share the same `firstDay`, so they ask `lessonsBetween` for the same
    // span and can get the same list, which lets the memoized LessonColumn skip drawing. The span
    // is seven days even when weekends are hidden.
    return { day, isToday: day.isSameDay(today), firstDay: firstDayOfWeek(day, term.weekStart), place };
  });
  const head = (
    <>
      <div className={`${scrollStyles.axis} ${styles.corner}`}>节次</div>
      {columns.map(({ day, isToday, place }) => (
        <div key={day.epochDay} className={styles.header} {...place}>
          <DayHeader {...{ term, day, isToday, isWide, isAnyWeek, onDayHeaderTap }} />
        </div>
      ))}
    </>
  );
  return (
    <div
      {...keys}
      className={`${styles.view} ${isWide ? styles.wide : ''}`}
      onPointerDown={event => {
        // The narrow layout leaves sideways moves to scrolling alone. In the wide one, dragWeeks
        // itself passes over fingers and other presses that are not from a mouse.
        if (isWide && grid.current) dragWeeks(event.nativeEvent, grid.current, state, services);
      }}
    >
      <ScrolledGrid {...{ grid, state, snapDays, head }} rowCount={term.periods.length}>
        <CoursePeriodAxis periods={term.periods} />
        {columns.map(({ day, isToday, firstDay, place }) => (
          <div key={day.epochDay} className={scrollStyles.day} {...place}>
            <LessonColumn
              {...{ term, day, isToday, display, actions, Tile, isWide, isAnyWeek }}
              lessons={lessonsBetween(firstDay, firstDay.addDays(6))}
              resting={lessonsOnDaysOff?.(firstDay, firstDay.addDays(6))}
            />
          </div>
        ))}
      </ScrolledGrid>
    </div>
  );
}
