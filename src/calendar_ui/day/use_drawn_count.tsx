import { startTransition, useCallback, useState } from 'react';

/** About as many rows as a page shows at first. */
const first = 15;
const step = 40;

/**
 * How many rows of a long list are drawn: at once those that are seen first, the others before the user comes to them.
 * `watchEnd` is the `ref` of an element after the last row. With another `list` it begins anew.
 */
export function useDrawnCount(list: unknown) {
  const [drawn, setDrawn] = useState({ list, count: first });
  const drawnCount = drawn.list === list ? drawn.count : first;
  const watchEnd = useCallback(
    (end: HTMLElement | null) => {
      if (!end) return;
      const drawMore = () => startTransition(() => setDrawn({ list, count: drawnCount + step }));
      const observer = new IntersectionObserver(entries => entries.at(-1)?.isIntersecting && drawMore(), {
        scrollMargin: '1000px',
      });
      observer.observe(end);
      return () => observer.disconnect();
    },
    [list, drawnCount],
  );
  return { drawnCount, watchEnd };
}
