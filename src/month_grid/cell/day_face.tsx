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
  const { ticketSale } = marks;
  return (
    <>
      <span className={styles.number}>{date.day}</span>
      <span
        className={hasMark ? `${styles.label} ${styles.named}` : styles.label}
        // Long names become smaller where they do not fit.
        style={label.length > 2 ? ({ '--length': label.length } as CSSProperties) : undefined}
      >
        {label}
      </span>
      {ticketSale && (
        <span className={styles.ticket}>
          <TicketLabel hint={ticketSale} isOnMarker={isOnMarker} />
        </span>
      )}
      {dots && (
        <span className={styles.dots}>
          {(dots.length > 0 ? dots : [undefined]).map((color, place) => (
            <span
              // biome-ignore lint/suspicious/noArrayIndexKey: two may have one colour.
              key={place}
              className={styles.dot}
              style={color ? ({ '--dot': color } as CSSProperties) : undefined}
            />
          ))}
        </span>
      )}
    </>
  );
}
