/** One way to show a control. */
export interface Layout {
  /** The least width into which the control fits like this. */
  readonly neededWidth: number;
}

/** Pixels that may be missing before a layout gives way. The paddings make up for them. */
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
