import type { ReactNode } from 'react';
import styles from './sticky_foot.module.css';

interface StickyFootProps {
  readonly className?: string | undefined;
  readonly children: ReactNode;
}

/** The end of a dialog, with its buttons. It stays in sight also where the window is too low for the rest. */
export function StickyFoot({ className = '', children }: StickyFootProps) {
  return <div className={`${styles.foot} ${className}`}>{children}</div>;
}
