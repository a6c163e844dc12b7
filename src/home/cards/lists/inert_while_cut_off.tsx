import type { RefCallback } from 'react';

/**
 * The `ref` of a row in a list that cuts off what has no room. Keys and screen readers then pass over such rows, too.
 */
export const inertWhileCutOff: RefCallback<HTMLElement> = row => {
  if (!row) return;
  const observer = new IntersectionObserver(
    entries => {
      row.inert = entries.at(-1)?.isIntersecting === false;
    },
    // Without the margin a row that only touches the edge would count as seen.
    { root: row.parentElement, rootMargin: '-1px' },
  );
  observer.observe(row);
  return () => observer.disconnect();
};

/** The `ref` of a list of such rows. Tells how many of them have room; until that is known, all of them. */
export function tellRowsInSight(tell: (count: number) => void): RefCallback<HTMLElement> {
  return list => {
    if (!list) return;
    const observer = new MutationObserver(() => tell(list.querySelectorAll(':scope > :not([inert])').length));
    observer.observe(list, { childList: true, subtree: true, attributeFilter: ['inert'] });
    return () => {
      observer.disconnect();
      tell(Infinity);
    };
  };
}
