/*
 * Draws the head of one day: its weekday and, unless the week stands for any, its month and day.
 * It is a button where a tap handler is given and plain text otherwise. Being memoized, it skips
 * drawing while `term`, `day` and the handler stay the same objects.
 */
import { memo } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import type { Timetable } from '../data/timetable.ts';
import styles from './day_header.module.css';

interface DayHeaderProps {
  readonly term: Timetable;
  readonly day: DateTime;
  readonly isToday: boolean;
  readonly isWide: boolean;
  readonly isAnyWeek: boolean;
  readonly onDayHeaderTap?: ((day: DateTime) => void) | undefined;
}

/** The head of a day: "周一 9/7" */
export const DayHeader = memo(function DayHeader({
  term,
  day,
  isToday,
  isWide,
  isAnyWeek,
  onDayHeaderTap,
}: DayHeaderProps) {
  let className = `${styles.header}`;
  if (isWide) className += ` ${styles.wide}`;
  if (isToday) className += ` ${styles.today}`;
  // Whole weeks are shown, so the first and the last one can hold days outside the term. They look
  // different but can still be tapped.
  if (!term.covers(day)) className += ` ${styles.outside}`;
  const text = (
    <>
      <span className={styles.weekday}>{weekdayLabel(day.weekday, '周')}</span>
      {!isAnyWeek && (
        <span className={styles.date}>
          {day.month}/{day.day}
        </span>
      )}
    </>
  );
  return onDayHeaderTap ? (
    <button type="button" className={className} onClick={() => onDayHeaderTap(day)}>
      {text}
    </button>
  ) : (
    <div className={className}>{text}</div>
  );
});
