import type { ReactNode } from 'react';
import styles from './spoken.module.css';

interface SpokenProps {
  readonly as: string;
  readonly children: ReactNode;
}

/** Lets a screen reader say something in other, usually fuller words than are to be seen. */
export function Spoken({ as, children }: SpokenProps) {
  return (
    <>
      <span className={styles.seen} aria-hidden>
        {children}
      </span>
      <span className={styles.heard}>{as}</span>
    </>
  );
}
