import { weekdayHeaderLabels } from '../../calendar_core/days/weeks.ts';
import styles from './weekday_header.module.css';

interface WeekdayHeaderProps {
  readonly weekStart: number;
  /** Left of the columns, as wide as the months need it for their week numbers. */
  readonly inset: number;
}

/** Stands over the columns of all months. */
export function WeekdayHeader({ weekStart, inset }: WeekdayHeaderProps) {
  return (
    <div className={styles.header} style={{ paddingLeft: inset }}>
      {weekdayHeaderLabels(weekStart).map(label => (
        <span key={label}>{label}</span>
      ))}
    </div>
  );
}
