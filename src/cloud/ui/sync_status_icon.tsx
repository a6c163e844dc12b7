/*
 * Draws a cloud with a small badge for the sync status, or the bare cloud when the status is null.
 * It is hidden from screen readers, so whoever uses it has to supply the words.
 */
import CheckRounded from '@mui/icons-material/CheckRounded';
import CloudOutlined from '@mui/icons-material/CloudOutlined';
import PauseCircleRounded from '@mui/icons-material/PauseCircleRounded';
import type { ReactNode } from 'react';
import type { SyncStatusGlobal } from '../unsent/overall_status.ts';
import { SyncSpinningIcon } from './sync_spinning_icon.tsx';
import styles from './sync_status_icon.module.css';

/**
 * The failure badge is plain text, so its look comes from the styles alone.
 */
const badges: Readonly<Record<SyncStatusGlobal, ReactNode>> = {
  allSynced: <CheckRounded />,
  syncing: <SyncSpinningIcon />,
  failed: '!',
  paused: <PauseCircleRounded />,
};

interface SyncStatusIconProps {
  /**
   * In pixels. It sets the font size of the wrapper, which the cloud inherits.
   */
  readonly size: number;
  /** Null: nobody is signed in. */
  readonly status: SyncStatusGlobal | null;
}

/** A cloud with the state of the sync in its corner. */
export function SyncStatusIcon({ size, status }: SyncStatusIconProps) {
  return (
    <span className={styles.icon} style={{ fontSize: size }} aria-hidden>
      <CloudOutlined fontSize="inherit" />
      {status && <span className={`${styles.badge} ${styles[status]}`}>{badges[status]}</span>}
    </span>
  );
}
