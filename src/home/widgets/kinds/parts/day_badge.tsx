import type { DayLunarInfo } from '../../../../calendar_core/festivals/day_labels.ts';
import styles from './day_badge.module.css';

/** The mark 休 or 班 in the corner of a day. */
export function DayBadge({ badge }: Pick<DayLunarInfo, 'badge'>) {
  if (!badge) return null;
  const isOff = badge === '休';
  return (
    <span
      role="img"
      aria-label={isOff ? '休息日' : '上班日'}
      className={isOff ? styles.badge : `${styles.badge} ${styles.work}`}
    >
      {badge}
    </span>
  );
}
