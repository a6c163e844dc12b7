import type { CSSProperties } from 'react';
import { weekdayLabel } from '../../../../calendar_core/days/weeks.ts';
import { Press } from './press.tsx';
import styles from './today_block.module.css';
import { useDayInfo } from './use_calendar.tsx';

interface TodayBlockProps {
  /** The day as `epochDay`. */
  readonly day: number;
  /** Size of the day's number, in pixels as designed. */
  readonly fontSize: number;
}

/** The weekday, the day, its name and its lunar date, one below the other. */
export function TodayBlock({ day, fontSize }: TodayBlockProps) {
  const info = useDayInfo()(day);
  const { date, hasMark, label, holiday, lunarDate } = info;
  return (
    <Press
      target={{ type: 'event', day }}
      className={styles.block}
      style={{ '--day': `${fontSize / 16}rem` } as CSSProperties}
    >
      <span className={styles.weekday}>{weekdayLabel(date.weekday, '星期')}</span>
      <span className={styles.day}>{date.day}</span>
      {hasMark && <span className={holiday ? styles.festival : undefined}>{label}</span>}
      {lunarDate && <span>{`农历${lunarDate.monthDayText}`}</span>}
    </Press>
  );
}
