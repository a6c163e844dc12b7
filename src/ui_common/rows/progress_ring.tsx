/*
 * Draws a ring with the percentage and the counts inside it.
 */
import CircularProgress from '@mui/material/CircularProgress';
import styles from './progress_ring.module.css';

interface ProgressRingProps {
  /** How much is done, from 0 to 1. */
  readonly progress: number;
  /**
   * Only shown, never used to work out `progress`, so the caller must keep them in step.
   */
  readonly done: number;
  readonly total: number;
}

export function ProgressRing({ progress, done, total }: ProgressRingProps) {
  // Rounded down, so that 199 of 200 gives 99% and not yet 100%.
  const percent = Math.floor(progress * 100);
  return (
    <span className={styles.ring}>
      <CircularProgress
        variant="determinate"
        enableTrackSlot
        value={percent}
        size={60}
        thickness={4}
        aria-label="进度"
      />
      <span className={styles.texts}>
        <strong>{percent}%</strong>
        {done}/{total}
      </span>
    </span>
  );
}
