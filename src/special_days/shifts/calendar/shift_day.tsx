/*
 * Draws the content of one day tile from what the plan says of that day. The colour of the shift
 * is handed down as the CSS custom property --shift.
 */
import type { CSSProperties } from 'react';
import type { DateTime } from '../../../base/time/date_time.ts';
import { DayTile } from '../../../month_grid/small/day_tile.tsx';
import { cssColor } from '../../../ui_common/look/color.ts';
import type { ShiftPlan } from '../plan/shift_plan.ts';
import styles from './shift_day.module.css';

export interface DayOfPlan {
  readonly plan: ShiftPlan;
  readonly day: DateTime;
}

interface ShiftDayProps extends DayOfPlan {
  /** The lunar day or festival, shown where the day is high enough. */
  readonly lunarLabel?: string | undefined;
}

/** A day in the months of a shift plan. */
export function ShiftDay({ plan, day, lunarLabel }: ShiftDayProps) {
  // dayEntry also answers for days beyond the plan, so the range needs no check first. The state
  // 'outside' shows a dash in place of the name, and only 'shift' adds the shift class. A name of
  // four characters, such as 行政白班, takes the long class.
  const { state, name, color, adjusted } = plan.dayEntry(day);
  return (
    <DayTile
      day={day.day}
      className={state === 'shift' ? `${styles.day} ${styles.shift}` : styles.day}
      style={{ '--shift': cssColor(color) } as CSSProperties}
    >
      <span className={name.length > 3 ? `${styles.name} ${styles.long}` : styles.name}>
        {state === 'outside' ? '—' : name}
      </span>
      {lunarLabel && <span className={styles.lunar}>{lunarLabel}</span>}
      {adjusted && <span className={styles.adjusted}>调</span>}
    </DayTile>
  );
}
