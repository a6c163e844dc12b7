import type { DayCell } from './day_cell.ts';
import { DayFace } from './day_face.tsx';
import styles from './month_day_cell.module.css';

interface SelectionMarkerProps {
  readonly cell: DayCell;
  readonly isCompact: boolean;
  /** On the page, in pixels. */
  readonly left: number;
  readonly top: number;
}

/** Lies over the selected day and glides to the next one. */
export function SelectionMarker({ cell, isCompact, left, top }: SelectionMarkerProps) {
  return (
    <div
      aria-hidden
      className={`${isCompact ? styles.compact : styles.wide} ${styles.marker}`}
      style={{ transform: `translate(${Math.round(left)}px, ${Math.round(top)}px)` }}
    >
      <DayFace cell={cell} isOnMarker />
    </div>
  );
}
