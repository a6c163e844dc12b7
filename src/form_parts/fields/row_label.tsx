import type { ReactNode } from 'react';
import styles from './row_label.module.css';

interface RowLabelProps {
  readonly icon: ReactNode;
  readonly children: string;
}

/** The name of a row in a form, which says what the row is about. */
export function RowLabel({ icon, children }: RowLabelProps) {
  return (
    <span className={styles.label}>
      {icon}
      {children}
    </span>
  );
}
