import { weekdayHeaderLabels } from '../../calendar_core/days/weeks.ts';
import styles from './weekday_header.module.css';

interface WeekdayHeaderProps {
  readonly weekStart: number;
  /** The room left of the columns, as wide as the months need it for their week numbers. */
  readonly inset: number;
}

/** The names of the weekdays, over the columns of all months. */
export function WeekdayHeader({ weekStart, inset }: WeekdayHeaderProps) {
  return (
    <div className={styles.header} style={{ paddingLeft: inset }}>
      {weekdayHeaderLabels(weekStart).map(label => (
        <span key={label}>{label}</span>
      ))}
    </div>
  );
}
