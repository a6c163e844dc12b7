import type { ReactNode } from 'react';
import { useDrawnCount } from '../../calendar_ui/day/use_drawn_count.tsx';
import styles from './item_days.module.css';
import type { ItemDay, ListedItem } from './item_days.ts';

interface ItemDaysProps {
  readonly days: readonly ItemDay[];
  /** Draws a row as an element of a list. */
  readonly draw: (row: ListedItem) => ReactNode;
}

/** Items below their days. A long list is drawn as somebody scrolls. */
export function ItemDays({ days, draw }: ItemDaysProps) {
  const { drawnCount, watchEnd } = useDrawnCount(null);
  let left = drawnCount;
  const drawn = days.flatMap(({ title, rows }) => {
    const shown = rows.slice(0, Math.max(0, left));
    left -= rows.length;
    return shown.length > 0 ? { title, rows: shown } : [];
  });
  return (
    <>
      {drawn.map(({ title, rows }) => (
        <section key={title}>
          {title && <h4 className={styles.day}>{title}</h4>}
          <ul className={styles.rows}>{rows.map(draw)}</ul>
        </section>
      ))}
      {left < 0 && <div ref={watchEnd} />}
    </>
  );
}
