import { type RefObject, useLayoutEffect, useRef, useState } from 'react';
import { flushSync } from 'react-dom';

interface CardSizes {
  /** Width of the grid. */
  readonly width: number;
  /** Heights of the cards by their ids, where each is as high as what it shows. */
  readonly heights: ReadonlyMap<string, number>;
}

/** Measures a grid and its cards, whenever that changes. `slots` names the cards that are drawn. */
export function useCardSizes(
  grid: RefObject<HTMLElement | null>,
  slots: string,
  hasOwnHeights: boolean,
): CardSizes {
  const [sizes, setSizes] = useState<CardSizes>({ width: 0, heights: new Map() });
  const known = useRef(sizes);
  const isDrawn = sizes.width > 0;

  // Cards glide into another order, but not into another size of the window. For that, the browser has to see both
  // states, one after the other.
  // biome-ignore lint/correctness/useExhaustiveDependencies: the cards have their new places then.
  useLayoutEffect(() => {
    grid.current?.getBoundingClientRect();
    delete grid.current?.dataset.still;
  }, [grid, sizes]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: others are drawn then.
  useLayoutEffect(() => {
    const element = grid.current;
    if (!element) return;
    const elements = hasOwnHeights ? ([...element.children] as HTMLElement[]) : [];
    const measure = (draw: (change: () => void) => void) => {
      const heights = new Map(elements.map(slot => [slot.dataset.card ?? '', slot.offsetHeight]));
      const measured = { width: element.clientWidth, heights };
      if (isSame(known.current, measured)) return;
      known.current = measured;
      draw(() => setSizes(measured));
    };
    measure(change => {
      // The page comes back after the window has got another width.
      if (element.clientWidth !== sizes.width) element.dataset.still = '';
      change();
    });
    const observer = new ResizeObserver(() =>
      measure(change => {
        element.dataset.still = '';
        flushSync(change);
      }),
    );
    for (const observed of [element, ...elements]) observer.observe(observed);
    return () => observer.disconnect();
  }, [grid, slots, hasOwnHeights, isDrawn]);
  return sizes;
}

function isSame(a: CardSizes, b: CardSizes): boolean {
  return (
    a.width === b.width &&
    a.heights.size === b.heights.size &&
    [...a.heights].every(([id, height]) => b.heights.get(id) === height)
  );
}
