import ButtonBase from '@mui/material/ButtonBase';
import type { ReactNode } from 'react';
import type { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import { nearDayWords, relativeDayWord } from '../../calendar_core/days/relative_day_word.ts';
import { usePalette } from '../look/app_theme_provider.tsx';
import styles from './day_header_label.module.css';
import { shortWeekdayAndLunarDay, weekdayAndLunarDay } from './day_texts.ts';
import { PillBadge } from './pill_badge.tsx';
import { Spoken } from './spoken.tsx';

interface DayHeaderLabelProps {
  readonly date: DateTime;
  readonly today: DateTime;
  readonly trailing?: ReactNode;
  /** Tells more about the day. */
  readonly onClick?: (() => void) | undefined;
  /** For narrow cards. */
  readonly compact?: boolean | undefined;
}

const words = { ...nearDayWords, [-2]: '前天' };

/** The heading of a day's items. */
export function DayHeaderLabel({ date, today, trailing, onClick, compact = false }: DayHeaderLabelProps) {
  const { accent } = usePalette();
  const days = date.daysSince(today);
  const monthAndDay = monthDayText(date);
  const title = compact ? monthAndDay : `${date.year}年${monthAndDay}`;
  return (
    <div className={compact ? `${styles.header} ${styles.compact}` : styles.header}>
      {onClick ? (
        <ButtonBase className={`${styles.date} ${styles.open}`} aria-haspopup="dialog" onClick={onClick}>
          {title}
        </ButtonBase>
      ) : (
        <span className={styles.date}>{title}</span>
      )}
      <span className={styles.details}>
        <span className={styles.lunar}>
          {compact ? (
            <Spoken as={weekdayAndLunarDay(date)}>{shortWeekdayAndLunarDay(date)}</Spoken>
          ) : (
            weekdayAndLunarDay(date)
          )}
        </span>
        <PillBadge text={relativeDayWord(days, words)} color={days === 0 ? accent : undefined} />
      </span>
      {trailing && <span className={styles.trailing}>{trailing}</span>}
    </div>
  );
}
