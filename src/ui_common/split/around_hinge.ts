import type { Box, HingeSplit } from '../look/screen_layout.ts';

export interface SplitAroundHinge {
  readonly isSideBySide: boolean;
  /** How wide or high the first pane is, from the edge of the box that is split, in pixels. */
  readonly firstSize: number;
  /** Pixels that the hinge takes. */
  readonly gap: number;
}

/** How a box is shared between the two sides of a hinge. */
export function aroundHinge(
  { axis, firstPane, secondPane }: HingeSplit,
  box: Pick<Box, 'left' | 'top'>,
): SplitAroundHinge {
  return axis === 'horizontal'
    ? {
        isSideBySide: true,
        firstSize: firstPane.right - box.left,
        gap: secondPane.left - firstPane.right,
      }
    : {
        isSideBySide: false,
        firstSize: firstPane.bottom - box.top,
        gap: secondPane.top - firstPane.bottom,
      };
}
