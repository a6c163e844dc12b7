import { type RefObject, useEffect, useState } from 'react';

/** Ids of the cards of which anything can be seen. `slots` names the cards that are drawn. */
export function useCardsInSight(grid: RefObject<HTMLElement | null>, slots: string): ReadonlySet<string> {
  const [inSight, setInSight] = useState<ReadonlySet<string>>(() => new Set());

  // biome-ignore lint/correctness/useExhaustiveDependencies: the slots are those that are drawn now.
  useEffect(() => {
    const seen = new Set<string>();
    const observer = new IntersectionObserver(
      entries => {
        for (const { target, isIntersecting } of entries) {
          const { card = '' } = (target as HTMLElement).dataset;
          if (isIntersecting) seen.add(card);
          else seen.delete(card);
        }
        setInSight(new Set(seen));
      },
      // A card that only touches the edge is out of sight.
      { threshold: 0.001 },
    );
    for (const slot of grid.current?.children ?? []) observer.observe(slot);
    return () => observer.disconnect();
  }, [grid, slots]);
  return inSight;
}
