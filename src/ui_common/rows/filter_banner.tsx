/*
 * Shows which filter is in force, with a button to clear it. It holds no state, so the caller must
 * take the banner away after `onClear`.
 */
import FilterListRounded from '@mui/icons-material/FilterListRounded';
import Button from '@mui/material/Button';
import { shortened } from '../../base/text/shortened.ts';
import styles from './filter_banner.module.css';

interface FilterBannerProps {
  /** What the list below is narrowed to. */
  readonly text: string;
  readonly onClear: () => void;
}

export function FilterBanner({ text, onClear }: FilterBannerProps) {
  return (
    <div className={styles.banner}>
      <FilterListRounded />
      <span className={styles.text}>{shortened(text, 500)}</span>
      <Button size="small" color="inherit" onClick={onClear}>
        清除
      </Button>
    </div>
  );
}
