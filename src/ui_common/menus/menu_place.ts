import type { Box } from '../look/screen_layout.ts';

/** The control that something opens at. Every element of a page is one. */
export interface Anchor {
  getBoundingClientRect(): Box;
}

/** Where the user pressed. */
export interface Point {
  readonly left: number;
  readonly top: number;
}

/** Makes a point an anchor, for what takes the place of a menu. */
export function anchorAt({ left, top }: Point): Anchor {
  return { getBoundingClientRect: () => ({ left, top, right: left, bottom: top }) };
}

/** An anchor beside a button in a rail: the panel ends where the button ends, and covers none of the others. */
export function besideOf(button: Anchor): Anchor {
  return {
    getBoundingClientRect() {
      const { left, right, bottom } = button.getBoundingClientRect();
      return { left: right + 8, right: 2 * right - left, top: bottom, bottom };
    },
  };
}
