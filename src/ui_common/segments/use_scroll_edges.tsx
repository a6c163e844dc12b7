/*
 * Watches a scrolling row and reports on which sides more of it lies hidden. Scrolling and changes
 * of size lead to the same check.
 */
import { type RefObject, useEffect, useState } from 'react';
import { type ScrollEdges, scrollEdgesOf } from './scroll_edges.ts';

/** Tells whether a row that scrolls sideways goes on. Its first child holds what is in it. */
export function useScrollEdges(row: RefObject<HTMLElement | null>): ScrollEdges {
  const [edges, setEdges] = useState<ScrollEdges>({ hasBefore: false, hasAfter: false });
  useEffect(() => {
    const { current: element } = row;
    if (!element) return;
    const check = () => {
      const next = scrollEdgesOf(element);
      // Handing back the known object lets React skip the render, as scroll events come in quick
      // succession.
      setEdges(known =>
        known.hasBefore === next.hasBefore && known.hasAfter === next.hasAfter ? known : next,
      );
    };
    const observer = new ResizeObserver(check);
    observer.observe(element);
    // The content can grow while the row keeps its size.
    if (element.firstElementChild) observer.observe(element.firstElementChild);
    element.addEventListener('scroll', check, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener('scroll', check);
    };
  }, [row]);
  return edges;
}
