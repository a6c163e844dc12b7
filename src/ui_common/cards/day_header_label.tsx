/*
 * Puts a day's date, its weekday and lunar day, and a badge with its distance from today on one
 * heading. With onClick the date becomes a button that announces a dialog; without it, it is plain
 * text. The trailing content gets its wrapper just when there is some.
 */
import ButtonBase from '@mui/material/ButtonBase';
import type { ReactNode } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { dateText } from '../../calendar_core/days/date_texts.ts';
import { relativeDayWord } from '../../calendar_core/days/relative_day_word.ts';
import { usePalette } from '../look/app_theme_provider.tsx';
import styles from './day_header_label.module.css';
import { weekdayAndLunarDay } from './day_texts.ts';
import { PillBadge } from './pill_badge.tsx';

interface DayHeaderLabelProps {
  readonly date: DateTime;
  readonly today: DateTime;
  readonly trailing?: ReactNode;
  /** Makes the heading a button, which tells more about the day. */
  readonly onClick?: (() => void) | undefined;
}

/** The heading of a day's items. */
export function DayHeaderLabel({ date, today, trailing, onClick }: DayHeaderLabelProps) {
  const { accent } = usePalette();
  // Signed: positive for days after today, negative for days before. A date 128 days ahead gives
  // 128, and 0 is today, whose badge gets the accent colour while the others pass no colour.
  const days = date.daysSince(today);
  const title = dateText(date);
  return (
    <div className={styles.header}>
      {onClick ? (
        <ButtonBase className={`${styles.date} ${styles.open}`} aria-haspopup="dialog" onClick={onClick}>
          {title}
        </ButtonBase>
      ) : (
        <span className={styles.date}>{title}</span>
      )}
      <span className={styles.details}>
        <span className={styles.lunar}>{weekdayAndLunarDay(date)}</span>
        <PillBadge text={relativeDayWord(days, -2)} color={days === 0 ? accent : undefined} />
      </span>
      {trailing && <span className={styles.trailing}>{trailing}</span>}
    </div>
  );
}
