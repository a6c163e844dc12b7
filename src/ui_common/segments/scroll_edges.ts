export interface ScrollEdges {
  readonly hasBefore: boolean;
  readonly hasAfter: boolean;
}

interface ScrollPlace {
  readonly scrollLeft: number;
  readonly scrollWidth: number;
  readonly clientWidth: number;
}

/** Whether something lies before and after what is seen of a row. Half a pixel is only rounding. */
export function scrollEdgesOf({ scrollLeft, scrollWidth, clientWidth }: ScrollPlace): ScrollEdges {
  // `scrollLeft` counts down from zero where lines run from right to left.
  const before = Math.abs(scrollLeft);
  return { hasBefore: before > 0.5, hasAfter: scrollWidth - clientWidth - before > 0.5 };
}
