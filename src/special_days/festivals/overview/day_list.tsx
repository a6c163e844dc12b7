import type { SvgIconComponent } from '@mui/icons-material';
import type { ReactNode } from 'react';
import styles from './day_list.module.css';

interface DayListProps {
  readonly label: string;
  readonly children: readonly ReactNode[];
  /** Shown when there is nothing. */
  readonly EmptyIcon: SvgIconComponent;
  readonly emptyText: string;
}

/** The days of one tab, in their order. */
export function DayList({ label, children, EmptyIcon, emptyText }: DayListProps) {
  if (children.length === 0) {
    return (
      <div className={styles.empty}>
        <EmptyIcon />
        <p>{emptyText}</p>
      </div>
    );
  }
  return (
    <ul className={styles.list} aria-label={label}>
      {children}
    </ul>
  );
}
