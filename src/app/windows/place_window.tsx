import { smallCalendarSize, type TrayPlace } from '../../platform/tray.ts';
import { placeAtIcon, type Size } from './place_at_icon.ts';

declare global {
  interface Screen {
    readonly availLeft: number;
    readonly availTop: number;
  }
}

/** Height of a window's title, in pixels. Some desktops draw it above the place to which a page moves its window. */
const titleHeight = 32;

/** Place and size of the small calendar, on the screen on which the app is. */
export function boxAtTray(icon: TrayPlace | null) {
  const size = { ...smallCalendarSize, height: Math.min(smallCalendarSize.height, screen.availHeight) };
  const place = icon && { x: icon.x / devicePixelRatio, y: icon.y / devicePixelRatio };
  return { ...size, ...placeAtIcon(place, size, screen) };
}

/** Makes the app's own window the small calendar. */
export function moveToTray(icon: TrayPlace | null): void {
  const { left, top, width, height } = boxAtTray(icon);
  resizeTo(width, height);
  moveTo(left, Math.max(top, screen.availTop + titleHeight));
}

/** Makes the app's own window the main one again. */
export function moveToMiddle(size: Size): void {
  const { availLeft, availTop, availWidth, availHeight } = screen;
  const [width, height] = [Math.min(size.width, availWidth), Math.min(size.height, availHeight)];
  resizeTo(width, height);
  moveTo(availLeft + (availWidth - width) / 2, availTop + (availHeight - height) / 2);
}
