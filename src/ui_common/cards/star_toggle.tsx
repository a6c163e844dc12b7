import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import ButtonBase from '@mui/material/ButtonBase';
import styles from './star_toggle.module.css';

interface StarToggleProps {
  readonly starred: boolean;
  /** The star must turn at once: change what is shown first, then save it. */
  readonly onToggle: () => void;
}

/** Marks an item from its action bar. */
export function StarToggle({ starred, onToggle }: StarToggleProps) {
  return (
    <ButtonBase className={styles.toggle} onClick={onToggle}>
      {starred ? <StarRounded className={styles.starred} /> : <StarBorderRounded />}
      {starred ? '取消星标' : '星标'}
    </ButtonBase>
  );
}
