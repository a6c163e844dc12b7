import { type ReactNode, useRef } from 'react';
import styles from './scroll_edge_row.module.css';
import { useRowByMouse } from './use_row_by_mouse.tsx';
import { useScrollEdges } from './use_scroll_edges.tsx';

/** A row that scrolls sideways, by mouse too, and fades where it goes on. */
export function ScrollEdgeRow({ children }: { readonly children: ReactNode }) {
  const row = useRef<HTMLDivElement>(null);
  const { hasBefore, hasAfter } = useScrollEdges(row);
  useRowByMouse(row);
  return (
    <div
      ref={row}
      className={`${styles.row} ${hasBefore ? styles.before : ''} ${hasAfter ? styles.after : ''}`}
    >
      <div className={styles.content}>{children}</div>
    </div>
  );
}
