import type { CSSProperties, ReactNode } from 'react';
import styles from './time_progress_ring.module.css';

interface TimeProgressRingProps {
  /** The share that is over, from 0 to 1. Null for what is not set yet, which is a dashed ring. */
  readonly progress: number | null;
  readonly size: number;
  readonly thickness: number;
  /** A CSS colour. If missing, that of the theme. */
  readonly color?: string | undefined;
  readonly children?: ReactNode;
}

/** A ring that shows how much of something is over, clockwise from the top. */
export function TimeProgressRing({ progress, size, thickness, color, children }: TimeProgressRingProps) {
  const style = { '--size': `${size}px`, '--thickness': `${thickness}px`, '--ring': color } as CSSProperties;
  return (
    <span className={styles.ring} style={style}>
      {progress === null ? (
        <span className={styles.unset} />
      ) : (
        <span className={styles.track}>
          {progress > 0 && (
            <span className={styles.arc} style={{ '--progress': `${progress}turn` } as CSSProperties} />
          )}
        </span>
      )}
      <span className={styles.text}>{children}</span>
    </span>
  );
}
