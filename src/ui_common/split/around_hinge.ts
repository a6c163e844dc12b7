import type { Box, HingeSplit } from '../look/screen_layout.ts';

export interface SplitAroundHinge {
  readonly isSideBySide: boolean;
  /** Of the first pane, from the edge of the box that is split, in pixels. */
  readonly firstSize: number;
  /** What the hinge takes. */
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
