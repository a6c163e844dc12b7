import type { ReactNode } from 'react';
import styles from './detail_row.module.css';

interface DetailRowProps {
  readonly icon: ReactNode;
  readonly children: ReactNode;
}

/** One thing that there is to know of an item, in its panel. */
export function DetailRow({ icon, children }: DetailRowProps) {
  return (
    <div className={styles.row}>
      <span className={styles.icon}>{icon}</span>
      <div className={styles.text}>{children}</div>
    </div>
  );
}
