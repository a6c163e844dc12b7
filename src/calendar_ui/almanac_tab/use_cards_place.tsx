import { type RefObject, useLayoutEffect } from 'react';
import type { AlmanacHomePageState } from './almanac_home_page.ts';

/** Until then the cards have come, one after the other. */
const longestWait = 1_000;

/**
 * When the page takes another form, the cards stay where they were scrolled to. `startOf`: how far the list is scrolled
 * when they are at their beginning.
 */
export function useCardsPlace(
  list: RefObject<HTMLElement | null>,
  page: AlmanacHomePageState,
  startOf: (page: AlmanacHomePageState) => number,
): void {
  useLayoutEffect(() => {
    const { current } = list;
    if (!current) return;
    const { cardsOffset } = page;
    const observer = new ResizeObserver(() => {
      const offset = startOf(page) + cardsOffset;
      current.scrollTop = offset;
      if (Math.abs(current.scrollTop - offset) < 1) observer.disconnect();
    });
    if (cardsOffset > 0 && current.firstElementChild) observer.observe(current.firstElementChild);
    const timer = setTimeout(() => observer.disconnect(), longestWait);
    return () => {
      clearTimeout(timer);
      observer.disconnect();
      page.cardsOffset = current.scrollTop - startOf(page);
    };
  }, [list, page, startOf]);
}
