import type { ReactNode } from 'react';
import { weekdayLabel } from '../../../calendar_core/days/weeks.ts';
import type { DayLunarInfo } from '../../../calendar_core/festivals/day_labels.ts';
import { isRestDay } from '../../../month_grid/rest_day.ts';
import styles from './day_panel.module.css';

interface DayPanelProps {
  readonly info: DayLunarInfo;
  /** Whether a month stands beside the panel, and says already which one it is. */
  readonly isBesideMonth?: boolean;
}

/** A day with a large number. All of it becomes smaller where there is little room. */
export function DayPanel({ info, isBesideMonth = false }: DayPanelProps) {
  const { date, label, hasMark, badge, lunarDate } = info;
  const weekday = weekdayLabel(date.weekday, '星期');
  return (
    <span className={styles.room}>
      <span className={hasMark ? `${styles.panel} ${styles.marked}` : styles.panel}>
        <span className={isRestDay(info) ? styles.restDay : styles.weekday}>
          {isBesideMonth ? weekday : `${date.month}月 · ${weekday}`}
        </span>
        <b className={styles.number}>
          {date.day}
          {badge && <DayMark mark={badge} />}
        </b>
        {hasMark && <span className={styles.label}>{label}</span>}
        {lunarDate && <span className={styles.lunarDay}>农历{lunarDate.monthDayText}</span>}
      </span>
    </span>
  );
}

function DayMark({ mark }: { readonly mark: '休' | '班' }): ReactNode {
  return <span className={`${styles.mark} ${mark === '休' ? styles.off : styles.work}`}>{mark}</span>;
}
