import type { ReactNode } from 'react';
import styles from './icon_label.module.css';

interface IconLabelProps {
  readonly icon: ReactNode;
  readonly text: string;
}

/** A detail of an item, such as its place. */
export function IconLabel({ icon, text }: IconLabelProps) {
  return (
    <span className={styles.label}>
      {icon}
      {text}
    </span>
  );
}
