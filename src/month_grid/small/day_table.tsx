/*
 * Lays a month out as a table of six week rows with seven days each, counted on from the first day
 * that `monthGeometry` gives. It keeps no state: the caller's `face` says how each drawn day
 * looks, and `tabStop` which one Tab reaches. With `onDayChosen` the days become buttons in a
 * grid, without it they are plain content.
 */
import type { CSSProperties, ReactNode } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { isoWeekNumber, weekdayHeaderLabels } from '../../calendar_core/days/weeks.ts';
import { monthGeometry } from '../month_geometry.ts';
import styles from './day_table.module.css';

/** How a day looks, and what is said of it. */
export interface DayFace {
  readonly className?: string | undefined;
  readonly style?: CSSProperties | undefined;
  /**
   * Reaches the page only as the label of a button, as do `isSelected` and `isToday` through their
   * aria attributes. A table without `onDayChosen` has to show such things in `content` or
   * `className`.
   */
  readonly name: string;
  readonly isSelected: boolean;
  readonly isToday: boolean;
  readonly content: ReactNode;
}

export interface DayTableLook {
  readonly weekStart: number;
  readonly showAdjacentDays?: boolean | undefined;
  readonly showWeekNumbers?: boolean | undefined;
  readonly weekdayStyle?: CSSProperties | undefined;
  readonly dayStyle?: CSSProperties | undefined;
  /**
   * Runs during rendering for each day that is drawn, and not for neighbouring days that are
   * hidden.
   */
  readonly face: (day: DateTime, isInMonth: boolean) => DayFace;
  /** Without it the days are only there to be read. */
  readonly onDayChosen?: ((day: DateTime) => void) | undefined;
}

interface DayTableProps extends DayTableLook {
  readonly month: DateTime;
  /** The day that the Tab key finds. */
  readonly tabStop?: DateTime | null;
}

/** Every month has as many, so that nothing below it moves. */
const rows = [0, 1, 2, 3, 4, 5];
const columns = [0, 1, 2, 3, 4, 5, 6];

export function DayTable({ month, tabStop = null, face, onDayChosen, ...look }: DayTableProps) {
  const { weekStart, showAdjacentDays = false, showWeekNumbers = false } = look;
  const { firstDay, rowCount } = monthGeometry(month, weekStart);

  const cell = (column: number, day: DateTime) => {
    // Comparing the month number is enough, since 42 days never reach the same month of another
    // year.
    const isInMonth = day.month === month.month;
    // The empty cell stays, so that the days after it keep their weekday column.
    if (!isInMonth && !showAdjacentDays) return <td key={column} />;
    const { className, style, name, isSelected, isToday, content } = face(day, isInMonth);
    return (
      <td key={column} className={className} style={style}>
        {onDayChosen ? (
          <button
            type="button"
            tabIndex={tabStop?.isSameDay(day) ? 0 : -1}
            aria-label={name}
            aria-pressed={isSelected}
            aria-current={isToday ? 'date' : undefined}
            onClick={() => onDayChosen(day)}
          >
            {content}
          </button>
        ) : (
          content
        )}
      </td>
    );
  };

  return (
    <table
      role={onDayChosen && 'grid'}
      aria-label={`${month.year}年${month.month}月`}
      className={styles.table}
    >
      <thead>
        <tr>
          {showWeekNumbers && <td className={styles.week} />}
          {weekdayHeaderLabels(weekStart).map(label => (
            <th key={label} scope="col" aria-label={`星期${label}`} style={look.weekdayStyle}>
              {label}
            </th>
          ))}
        </tr>
      </thead>
      <tbody style={look.dayStyle}>
        {rows.map(row => {
          const rowStart = firstDay.addDays(row * 7);
          // With a `rowCount` of 5, row 5 holds only days of the next month. If those are hidden,
          // its week number goes too, but the row remains.
          const isEmpty = row >= rowCount && !showAdjacentDays;
          return (
            <tr key={row}>
              {showWeekNumbers && <WeekNumber value={isEmpty ? null : isoWeekNumber(rowStart)} />}
              {columns.map(column => cell(column, rowStart.addDays(column)))}
            </tr>
          );
        })}
      </tbody>
    </table>
  );
}

/**
 * Null gives a blank cell rather than none, which keeps the days of that row under their weekdays.
 */
function WeekNumber({ value }: { readonly value: number | null }) {
  if (value === null) return <td className={styles.week} />;
  return (
    <th scope="row" aria-label={`第${value}周`} className={styles.week}>
      {value}
    </th>
  );
}
