import type { ReactNode } from 'react';
import styles from './scroll_edge_row.module.css';
import { useScrollEdges } from './use_scroll_edges.tsx';

/** A row that scrolls sideways, and fades where it goes on. */
export function ScrollEdgeRow({ children }: { readonly children: ReactNode }) {
  const { hasBefore, hasAfter, watch } = useScrollEdges();
  return (
    <div
      ref={watch}
      className={`${styles.row} ${hasBefore ? styles.before : ''} ${hasAfter ? styles.after : ''}`}
    >
      <div className={styles.content}>{children}</div>
    </div>
  );
}
