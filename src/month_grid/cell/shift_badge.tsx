import type { CSSProperties } from 'react';
import { cssColor } from '../../ui_common/look/color.ts';
import type { ShiftMark } from './day_marks.ts';
import styles from './shift_badge.module.css';

interface ShiftBadgeProps {
  readonly shift: ShiftMark;
  /** Whether the badge stands beside the number of the day. Narrow ones stand upright in the corner of a cell. */
  readonly isWide: boolean;
}

export function ShiftBadge({ shift, isWide }: ShiftBadgeProps) {
  const name = [...(shift.name.trim() || '班')].slice(0, isWide ? 4 : 2).join('');
  return (
    <span
      className={isWide ? `${styles.badge} ${styles.wide}` : `${styles.badge} ${styles.upright}`}
      style={{ '--shift': cssColor(shift.color) } as CSSProperties}
    >
      {name}
    </span>
  );
}
