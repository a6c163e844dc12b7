/** One way to show a control. */
export interface Layout {
  /** It fits into this width and into all that are wider. */
  readonly neededWidth: number;
}

/** So many pixels may be missing before a layout gives way. The paddings make up for them. */
const tolerance = 6;

/**
 * The place of the first layout that fits, of layouts that need less and less width. The present one stays a little
 * longer than it fits, so that nothing flickers where the width trembles around a threshold.
 */
export function chooseLayout(layouts: readonly Layout[], available: number, present: number): number {
  const fitting = layouts.findIndex(
    ({ neededWidth }, index) => neededWidth <= available + (index === present ? tolerance : 0),
  );
  return fitting < 0 ? layouts.length - 1 : fitting;
}
