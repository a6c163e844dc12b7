import { type RefCallback, useCallback, useState } from 'react';
import { flushSync } from 'react-dom';
import { chooseLayout, type Layout } from './steady_layout.ts';

interface SteadyLayout<L> {
  /**
   * The `ref` of an element that is as wide as the control may be. Its width must come from around it: one that
   * depended on the layout would never come to rest.
   */
  readonly box: RefCallback<HTMLElement>;
  readonly available: number;
  readonly layout: L | undefined;
}

/** Picks the layout for the width that a control has, of layouts that need less and less. */
export function useSteadyLayout<L extends Layout>(layouts: readonly L[]): SteadyLayout<L> {
  const [available, setAvailable] = useState(Number.POSITIVE_INFINITY);
  const [present, setPresent] = useState(0);
  const chosen = chooseLayout(layouts, available, present);
  if (chosen !== present) setPresent(chosen);

  const box = useCallback((element: HTMLElement | null) => {
    if (!element) return;
    const observer = new ResizeObserver(([entry]) => {
      // Drawn at once, so that nobody sees the new width with the old layout.
      if (entry) flushSync(() => setAvailable(entry.contentRect.width));
      // Only what follows may glide: the first layout has been seen by nobody.
      requestAnimationFrame(() => element.setAttribute('data-settled', ''));
    });
    observer.observe(element);
    return () => observer.disconnect();
  }, []);
  return { box, available, layout: layouts[chosen] };
}
