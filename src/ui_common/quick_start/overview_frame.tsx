import type { ReactNode } from 'react';
import styles from './quick_start.module.css';

interface OverviewFrameProps {
  /** Stays where it is while the rest scrolls. */
  readonly header: ReactNode;
  readonly children: ReactNode;
}

/** What a pane shows while nothing is open in it. */
export function OverviewFrame({ header, children }: OverviewFrameProps) {
  return (
    <div className={styles.frame}>
      <div className={styles.header}>{header}</div>
      <div className={styles.content}>{children}</div>
    </div>
  );
}
