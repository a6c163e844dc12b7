import type { ReactNode } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { monthText } from '../../calendar_core/days/date_texts.ts';
import { RowButton } from '../../ui_common/rows/row_button.tsx';
import styles from './year_month_cell.module.css';

interface YearMonthCellProps {
  readonly month: DateTime;
  readonly onOpen: (month: DateTime) => void;
  readonly children: ReactNode;
}

/** A month of a year. A press anywhere on it opens it. */
export function YearMonthCell({ month, onOpen, children }: YearMonthCellProps) {
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions lint/a11y/useKeyWithClickEvents: keys press the button in it.
    <div className={styles.month} data-pressable onClick={() => onOpen(month)}>
      <RowButton className={styles.title} aria-label={`打开${monthText(month)}`}>
        {month.month}月
      </RowButton>
      {children}
    </div>
  );
}
