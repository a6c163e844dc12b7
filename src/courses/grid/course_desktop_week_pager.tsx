/*
 * Sets up the shared week grid for wide windows, with larger sizes and with tiles that know double
 * clicks.
 */
import { CourseCell } from './course_cell.tsx';
import { CourseWeekGrid } from './course_week_grid.tsx';
import type { CourseDesktopWeekPagerProps } from './grid_props.ts';

const sizes = { axisWidth: 74, headHeight: 48, rowHeight: 70 };

/** The term in a wide window, week by week. */
export function CourseDesktopWeekPager(props: CourseDesktopWeekPagerProps) {
  // Columns and snapping share this number, so that one step is a whole week, 5 days without
  // weekends.
  const daysPerWeek = props.showWeekends ? 7 : 5;
  return (
    <CourseWeekGrid
      {...props}
      isWide
      columnCount={daysPerWeek}
      sizes={sizes}
      snapDays={daysPerWeek}
      Tile={CourseCell}
    />
  );
}
