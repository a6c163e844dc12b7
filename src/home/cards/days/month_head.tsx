import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import Button from '@mui/material/Button';
import type { ReactNode } from 'react';
import { CvAppBarActionButton } from '../../../ui_common/rows/cv_app_bar_action_button.tsx';
import styles from './month_head.module.css';

interface MonthHeadProps {
  readonly title: ReactNode;
  /** What the months are of, for screen readers: 上个月排班. */
  readonly subject?: string;
  /** Called with 1 for the next month, -1 for the one before. */
  readonly onStep: (months: 1 | -1) => void;
  /** Returns to today; null while that is shown. */
  readonly onToday: (() => void) | null;
  readonly cornerInset: number;
}

/** The header above a month that fills a card. */
export function MonthHead({ title, subject = '', onStep, onToday, cornerInset }: MonthHeadProps) {
  return (
    <header className={styles.head} style={{ paddingRight: cornerInset }}>
      <h3 className={styles.title} aria-live="polite">
        {title}
      </h3>
      <CvAppBarActionButton
        icon={<ChevronLeftRounded />}
        tooltip={`上个月${subject}`}
        density="dense"
        onClick={() => onStep(-1)}
      />
      <CvAppBarActionButton
        icon={<ChevronRightRounded />}
        tooltip={`下个月${subject}`}
        density="dense"
        onClick={() => onStep(1)}
      />
      {onToday && (
        <Button size="small" className={styles.today} onClick={onToday}>
          今天
        </Button>
      )}
    </header>
  );
}
