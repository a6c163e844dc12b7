/*
 * Draws the three buttons that page through the calendar. It holds no date and no state: each
 * press goes straight to a callback of the caller, which decides how far a step leads. All three
 * share one button component, which differs by class, hint and content.
 */
import ChevronLeftRounded from '@mui/icons-material/ChevronLeftRounded';
import ChevronRightRounded from '@mui/icons-material/ChevronRightRounded';
import type { ReactNode } from 'react';
import { Hint } from '../../ui_common/hints/hint.tsx';
import styles from './calendar_pager.module.css';

interface CalendarPagerProps {
  readonly previousTooltip: string;
  readonly nextTooltip: string;
  readonly onPrevious: () => void;
  readonly onToday: () => void;
  readonly onNext: () => void;
}

/** Buttons that lead back, to today, and on. Phones, where a finger turns the pages, have only the middle one. */
export function CalendarPager({
  previousTooltip,
  nextTooltip,
  onPrevious,
  onToday,
  onNext,
}: CalendarPagerProps) {
  return (
    <div className={styles.pager}>
      <PagerButton className={styles.arrow} tooltip={previousTooltip} onClick={onPrevious}>
        <ChevronLeftRounded fontSize="small" />
      </PagerButton>
      <PagerButton className={styles.today} tooltip="回到今天" onClick={onToday}>
        今天
      </PagerButton>
      <PagerButton className={styles.arrow} tooltip={nextTooltip} onClick={onNext}>
        <ChevronRightRounded fontSize="small" />
      </PagerButton>
    </div>
  );
}

interface PagerButtonProps {
  readonly className: string | undefined;
  readonly tooltip: string;
  readonly onClick: () => void;
  readonly children: ReactNode;
}

/**
 * The hint also serves as the accessible name, which the arrows need because they hold only an
 * icon. For the middle button it replaces the visible 今天 with 回到今天. The explicit type keeps a
 * press from submitting a surrounding form.
 */
function PagerButton({ className, tooltip, onClick, children }: PagerButtonProps) {
  return (
    <Hint title={tooltip}>
      <button
        type="button"
        className={`${styles.button} ${className}`}
        aria-label={tooltip}
        onClick={onClick}
      >
        {children}
      </button>
    </Hint>
  );
}
