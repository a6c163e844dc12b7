import StarBorderRounded from '@mui/icons-material/StarBorderRounded';
import StarRounded from '@mui/icons-material/StarRounded';
import ButtonBase from '@mui/material/ButtonBase';
import styles from './star_toggle.module.css';

interface StarToggleProps {
  readonly starred: boolean;
  /** The star must turn at once: change what is shown first, then save it. */
  readonly onChange: (starred: boolean) => void;
}

/** Marks an item from its action bar. */
export function StarToggle({ starred, onChange }: StarToggleProps) {
  return (
    <ButtonBase className={styles.toggle} onClick={() => onChange(!starred)}>
      {starred ? <StarRounded className={styles.starred} /> : <StarBorderRounded />}
      {starred ? '取消星标' : '星标'}
    </ButtonBase>
  );
}
