import type { DateTime } from '../../base/time/date_time.ts';
import { weekdayLabel } from '../../calendar_core/days/weeks.ts';
import styles from './special_day_date_badge.module.css';

interface SpecialDayDateBadgeProps {
  readonly date: DateTime;
  /** Two texts that together take the place of month and day. */
  readonly topText?: string | undefined;
  readonly mainText?: string | undefined;
}

/** A date like a leaf of a calendar, in the accent of what lies around it (`useAccentStyle`). */
export function SpecialDayDateBadge({ date, topText, mainText }: SpecialDayDateBadgeProps) {
  const isOwn = topText !== undefined && mainText !== undefined;
  return (
    <span className={styles.badge}>
      <span>{isOwn ? topText : `${date.month}月`}</span>
      <strong>{isOwn ? mainText : date.day}</strong>
      <span>{weekdayLabel(date.weekday, '周')}</span>
    </span>
  );
}
