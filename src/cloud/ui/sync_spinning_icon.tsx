import SyncRounded from '@mui/icons-material/SyncRounded';
import styles from './sync_spinning_icon.module.css';

/** Shows that something is on its way. */
export function SyncSpinningIcon() {
  return <SyncRounded fontSize="inherit" className={styles.spinning ?? ''} />;
}
