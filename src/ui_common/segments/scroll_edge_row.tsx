import { type ReactNode, useCallback, useState } from 'react';
import styles from './scroll_edge_row.module.css';
import { scrollEdgesOf } from './scroll_edges.ts';

/** A row that scrolls sideways, and fades where it goes on. */
export function ScrollEdgeRow({ children }: { readonly children: ReactNode }) {
  const [{ hasBefore, hasAfter }, setEdges] = useState({ hasBefore: false, hasAfter: false });

  const watch = useCallback((row: HTMLElement | null) => {
    if (!row) return;
    const check = () => {
      const edges = scrollEdgesOf(row);
      setEdges(known =>
        known.hasBefore === edges.hasBefore && known.hasAfter === edges.hasAfter ? known : edges,
      );
    };
    const observer = new ResizeObserver(check);
    observer.observe(row);
    if (row.firstElementChild) observer.observe(row.firstElementChild);
    row.addEventListener('scroll', check, { passive: true });
    return () => {
      observer.disconnect();
      row.removeEventListener('scroll', check);
    };
  }, []);

  return (
    <div
      ref={watch}
      className={`${styles.row} ${hasBefore ? styles.before : ''} ${hasAfter ? styles.after : ''}`}
    >
      <div className={styles.content}>{children}</div>
    </div>
  );
}
