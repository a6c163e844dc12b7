import { type RefObject, useMemo } from 'react';
import { useKeptPlace } from '../../ui_common/scroll/kept_place.tsx';
import type { AlmanacHomePageState } from './almanac_home_page.ts';

/**
 * Keeps the cards where they were scrolled to, also when the page takes another form. `startOf` gives how far the list
 * is scrolled when the cards are at their beginning.
 */
export function useCardsPlace(
  list: RefObject<HTMLElement | null>,
  page: AlmanacHomePageState,
  startOf: (page: AlmanacHomePageState) => number,
): void {
  const place = useMemo(
    () => ({
      get current() {
        return page.cardsOffset > 0 ? startOf(page) + page.cardsOffset : 0;
      },
      set current(top) {
        page.cardsOffset = top - startOf(page);
      },
    }),
    [page, startOf],
  );
  useKeptPlace(list, place);
}
