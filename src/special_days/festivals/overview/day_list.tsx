import type { ReactNode } from 'react';
import styles from './day_list.module.css';

interface DayListProps {
  readonly label: string;
  readonly children: readonly ReactNode[];
}

/** The days of one tab, in their order. */
export function DayList({ label, children }: DayListProps) {
  return (
    <ul className={styles.list} aria-label={label}>
      {children}
    </ul>
  );
}
