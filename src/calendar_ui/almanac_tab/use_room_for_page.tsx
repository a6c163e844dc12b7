import { type RefObject, useLayoutEffect } from 'react';
import { flushSync } from 'react-dom';
import type { AlmanacHomePageState } from './almanac_home_page.ts';

/** Tells the page how much room an element has: before the first paint, and again in the frame in which that changes. */
export function useRoomForPage(element: RefObject<HTMLElement | null>, page: AlmanacHomePageState): void {
  useLayoutEffect(() => {
    const { current } = element;
    if (!current) return;
    const read = () => page.measured(current.clientWidth, current.clientHeight);
    read();
    const observer = new ResizeObserver(() => flushSync(read));
    observer.observe(current);
    return () => observer.disconnect();
  }, [element, page]);
}
