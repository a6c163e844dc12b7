import type { Box } from '../look/screen_layout.ts';

export interface MenuSize {
  readonly width?: number | undefined;
  readonly maxHeight?: number | undefined;
}

/** Without a greatest height the menu always opens downwards. */
export interface AnchoredMenuOptions extends MenuSize {
  /** Whether the menu begins where the control begins, instead of ending where it ends. */
  readonly alignStart?: boolean | undefined;
  /** Whether the menu stands to the right or left of the control, if there is room. */
  readonly isBeside?: boolean | undefined;
  /** With less room than this below, and more above, the menu opens upwards. */
  readonly leastHeight?: number | undefined;
}

export interface MenuLayout {
  readonly left: number;
  readonly width: number;
  /** The edge of the menu at the control: its lower one when it opens upwards. */
  readonly top: number;
  readonly opensUpwards: boolean;
  readonly maxHeight: number | undefined;
}

/** The height of two entries for a finger, in pixels. */
const twoEntries = 102;
const gap = 4;
const margin = 8;

/** Where a menu opens at its control, within `screen`: the window, or the part of it on one side of a hinge. */
export function anchoredMenuLayout(control: Box, screen: Box, options: AnchoredMenuOptions = {}): MenuLayout {
  const { maxHeight, alignStart = false, leastHeight = twoEntries } = options;
  const width = Math.min(options.width ?? 184, Math.max(0, screen.right - screen.left - 2 * margin));
  const below = Math.max(0, screen.bottom - control.bottom - gap - margin);
  const above = Math.max(0, control.top - screen.top - gap - margin);
  const opensUpwards = maxHeight !== undefined && below < leastHeight && below < above;

  const wanted = alignStart ? control.left : control.right - width;
  const first = screen.left + margin;
  const last = Math.max(first, screen.right - width - margin);
  const beside = [control.right + gap, control.left - gap - width].find(
    left => left >= first && left <= last,
  );
  if (options.isBeside && beside !== undefined) {
    return { left: beside, width, top: control.top, opensUpwards: false, maxHeight };
  }
  return {
    left: Math.min(Math.max(wanted, first), last),
    width,
    top: opensUpwards ? control.top - gap : control.bottom + gap,
    opensUpwards,
    maxHeight: maxHeight && Math.min(maxHeight, opensUpwards ? above : below),
  };
}
