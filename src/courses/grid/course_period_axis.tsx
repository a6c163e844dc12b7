/*
 * Lists the periods in a column beside the grid, each with its name and, where both can be read,
 * its start and end.
 */
import { parseClockMinutes } from '../../base/time/clock_time.ts';
import scrollStyles from '../../ui_common/scroll/scrolled_grid.module.css';
import type { PeriodTime } from '../data/timetable.ts';
import styles from './course_period_axis.module.css';

/** The names and times of the periods, beside the days. */
export function CoursePeriodAxis({ periods }: { readonly periods: readonly PeriodTime[] }) {
  // The times are compared with null because a plain truth test would also drop a result of 0.
  // Periods with empty times show just their name.
  return (
    <ol className={`${scrollStyles.axis} ${styles.axis}`}>
      {periods.map(({ index, name, start, end }) => (
        <li key={index} className={styles.period}>
          <span className={styles.name}>{name}</span>
          {parseClockMinutes(start) !== null && parseClockMinutes(end) !== null && (
            <span className={styles.times}>
              <span>{start}</span>
              <span>{end}</span>
            </span>
          )}
        </li>
      ))}
    </ol>
  );
}
