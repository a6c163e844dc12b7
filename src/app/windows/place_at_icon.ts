import type { TrayPlace } from '../../platform/tray.ts';
import type { Point } from '../../ui_common/menus/menu_place.ts';

/** What a window knows of its screen. */
export interface ScreenBox {
  readonly availLeft: number;
  readonly availTop: number;
  readonly availWidth: number;
  readonly availHeight: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

const gap = 8;

/**
 * The place of a window that opens at an icon, whole on the screen: below an icon in the upper half, above one in the
 * lower half, and beside one in a panel at the side.
 */
export function placeAtIcon(icon: TrayPlace | null, { width, height }: Size, screen: ScreenBox): Point {
  const { availLeft, availTop, availWidth, availHeight } = screen;
  const [right, bottom] = [availLeft + availWidth, availTop + availHeight];
  // Where the desktop does not tell the place of the icon, it is taken to be at the upper right, as on most.
  const { x, y } = icon ?? { x: right, y: availTop };
  const isAtSide = (x < availLeft || x > right) && y > availTop && y < bottom;
  const isInUpperHalf = y < availTop + availHeight / 2;
  const top = isAtSide ? y - height / 2 : isInUpperHalf ? y + gap : y - gap - height;
  const within = (start: number, least: number, most: number) =>
    Math.round(Math.max(least, Math.min(start, most)));
  return {
    left: within(x - width / 2, availLeft + gap, right - width - gap),
    top: within(top, availTop + gap, bottom - height - gap),
  };
}
