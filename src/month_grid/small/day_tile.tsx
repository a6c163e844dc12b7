import type { CSSProperties, ReactNode } from 'react';
import styles from './day_tile.module.css';

interface DayTileProps {
  readonly day: number;
  readonly className: string | undefined;
  readonly style?: CSSProperties;
  readonly children: ReactNode;
}

/** A day of a `PagedMonth` on a ground of its own, with what there is to say of it below its number. */
export function DayTile({ day, className = '', style, children }: DayTileProps) {
  return (
    <span className={`${styles.tile} ${className}`} style={style}>
      <span className={styles.number}>{day}</span>
      {children}
    </span>
  );
}
