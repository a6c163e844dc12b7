import { useCallback, useState } from 'react';
import { type ScrollEdges, scrollEdgesOf } from './scroll_edges.ts';

/** Tells whether a row that scrolls sideways goes on. `watch` is its `ref`; its first child holds what is in it. */
export function useScrollEdges(): ScrollEdges & { readonly watch: (row: HTMLElement | null) => void } {
  const [edges, setEdges] = useState<ScrollEdges>({ hasBefore: false, hasAfter: false });
  const watch = useCallback((row: HTMLElement | null) => {
    if (!row) return;
    const check = () => {
      const next = scrollEdgesOf(row);
      setEdges(known =>
        known.hasBefore === next.hasBefore && known.hasAfter === next.hasAfter ? known : next,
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
  return { ...edges, watch };
}
