import type { ReactNode } from 'react';
import styles from './side_panel.module.css';

interface SidePanelProps {
  readonly label: string;
  /** The name of the page, which stands at the top. */
  readonly title?: string;
  /** Buttons beside the title. */
  readonly actions?: ReactNode;
  /** Whether the panel lies in a sheet, which keeps a distance and has a title of its own. */
  readonly isInSheet?: boolean;
  readonly children: ReactNode;
}

/** The panel that shows what a page can be narrowed to: beside it, or in the sheet that takes its place on phones. */
export function SidePanel({ label, title, actions, isInSheet = false, children }: SidePanelProps) {
  return (
    <nav className={isInSheet ? `${styles.panel} ${styles.inSheet}` : styles.panel} aria-label={label}>
      {title && !isInSheet && (
        <header className={styles.header}>
          <h2>{title}</h2>
          {actions}
        </header>
      )}
      {children}
    </nav>
  );
}
