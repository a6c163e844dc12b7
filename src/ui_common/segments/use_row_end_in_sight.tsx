import { type RefObject, useLayoutEffect } from 'react';
import { scrollEdgesOf } from './scroll_edges.ts';

/** Keeps the end of a row in sight, whatever size it gets, until somebody scrolls away from there. */
export function useRowEndInSight(row: RefObject<HTMLElement | null>, isWanted: boolean): void {
  useLayoutEffect(() => {
    const { current: element } = row;
    if (!element || !isWanted) return;
    let isAtEnd = true;
    const observer = new ResizeObserver(() => {
      if (isAtEnd) element.scrollLeft = element.scrollWidth;
    });
    observer.observe(element);
    if (element.firstElementChild) observer.observe(element.firstElementChild);
    const scrolled = () => {
      isAtEnd = !scrollEdgesOf(element).hasAfter;
    };
    element.addEventListener('scroll', scrolled, { passive: true });
    return () => {
      observer.disconnect();
      element.removeEventListener('scroll', scrolled);
    };
  }, [row, isWanted]);
}
