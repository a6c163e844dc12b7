import type { CSSProperties } from 'react';
import type { DayCell } from './day_cell.ts';
import styles from './month_day_cell.module.css';
import { TicketLabel } from './ticket_label.tsx';

interface DayFaceProps {
  readonly cell: DayCell;
  readonly isOnMarker?: boolean;
}

/** What a day shows of itself, in its cell and again on the marker of the selected day. */
export function DayFace({ cell: { info, dots, marks }, isOnMarker = false }: DayFaceProps) {
  const { date, label, hasMark } = info;
  return (
    <>
      <span className={styles.number}>{date.day}</span>
      <span
        className={hasMark ? `${styles.label} ${styles.named}` : styles.label}
        // Long names become smaller, to fit into a narrow cell.
        style={label.length > 3 ? ({ '--length': label.length } as CSSProperties) : undefined}
      >
        {label}
      </span>
      {marks.ticketSale && <TicketLabel hint={marks.ticketSale} isOnMarker={isOnMarker} />}
      {dots && (
        <span className={styles.dots}>
          {(dots.length > 0 ? dots : [undefined]).map(color => (
            <span key={color ?? ''} className={styles.dot} style={{ background: color }} />
          ))}
        </span>
      )}
    </>
  );
}
