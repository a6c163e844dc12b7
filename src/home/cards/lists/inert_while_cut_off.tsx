import type { RefCallback } from 'react';

/** The `ref` of a row. Where its list cuts off what has no room, keys and screen readers pass over it, too. */
export const inertWhileCutOff: RefCallback<HTMLElement> = row => {
  if (!row) return;
  const observer = new IntersectionObserver(
    entries => {
      row.inert = entries.at(-1)?.isIntersecting === false;
    },
    // Else a row that only touches the edge counts as seen.
    { root: row.parentElement, rootMargin: '-1px' },
  );
  observer.observe(row);
  return () => observer.disconnect();
};

/** The `ref` of a list of such rows: tells how many of them have room. Until that is known, all of them. */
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
