import type { DayCell } from './day_cell.ts';
import { DayFace } from './day_face.tsx';
import styles from './month_day_cell.module.css';

interface SelectionMarkerProps {
  readonly cell: DayCell;
  readonly isCompact: boolean;
  /** On the page, in pixels. */
  readonly left: number;
  readonly top: number;
  readonly glides: boolean;
}

/** Lies over the selected day and glides to the next one. */
export function SelectionMarker({ cell, isCompact, left, top, glides }: SelectionMarkerProps) {
  return (
    <div
      aria-hidden
      className={`${isCompact ? styles.compact : styles.wide} ${styles.marker} ${glides ? styles.gliding : ''}`}
      style={{ transform: `translate(${Math.round(left)}px, ${Math.round(top)}px)` }}
    >
      <DayFace cell={cell} isOnMarker />
    </div>
  );
}
