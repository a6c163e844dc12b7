/** So many pixels may be missing before a layout gives way. The paddings make up for them. */
export const layoutTolerance = 6;

/**
 * The first layout that fits, of layouts that need less and less width. The present one stays a little longer than
 * it fits, so that nothing flickers where the width trembles around a threshold.
 */
export function chooseLayout(neededWidths: readonly number[], available: number, present: number): number {
  const fitting = neededWidths.findIndex(
    (needed, index) => needed <= available + (index === present ? layoutTolerance : 0),
  );
  return fitting < 0 ? neededWidths.length - 1 : fitting;
}
