import type { ReactNode } from 'react';
import styles from './side_panel.module.css';

interface SidePanelProps {
  readonly label: string;
  /** Which keeps a distance of its own. */
  readonly isInSheet?: boolean;
  readonly children: ReactNode;
}

/** What a page can be narrowed to: beside it, or in the sheet that takes its place on phones. */
export function SidePanel({ label, isInSheet = false, children }: SidePanelProps) {
  return (
    <nav className={isInSheet ? `${styles.panel} ${styles.inSheet}` : styles.panel} aria-label={label}>
      {children}
    </nav>
  );
}
