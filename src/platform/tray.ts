import type { Cancel } from '../base/time/clock.ts';

/** A place in pixels of the screen. Pages count in units of `devicePixelRatio` such pixels. */
export interface TrayPlace {
  readonly x: number;
  readonly y: number;
}

export interface TrayAbilities {
  /** Whether the desktop has a place for the icon. The user may have switched it off. */
  readonly icon: boolean;
  /** Whether the app starts when the user logs in. Null where it cannot. */
  readonly startsAtLogIn: boolean | null;
}

/** The app's icon in the tray of the desktop. It is there as long as the app runs, with or without a window. */
export interface Tray {
  /**
   * What the desktop can do now: a panel may come later, and the user may change the rest in the settings of the
   * system.
   */
  abilities(): Promise<TrayAbilities>;
  /**
   * Listens for presses on the icon, which open the small calendar there, or close it. Not all desktops tell the place.
   * Only the window that works on the data hears of them; while it starts, the last press waits.
   */
  listen(pressed: (place: TrayPlace | null) => void): Cancel;
  startAtLogIn(isWanted: boolean): Promise<void>;
  /** Asks whether the app may end, once 退出 was chosen: it finishes its writes and ends, unless the answer is false. */
  answerQuit(mayQuit: () => Promise<boolean>): void;
}

interface Size {
  readonly width: number;
  readonly height: number;
}

/** What the address of the small calendar says where that is the only window. */
export interface SmallCalendarPage {
  readonly place: TrayPlace | null;
  /** The size that this window gets when it shows the whole app. */
  readonly mainSize: Size;
  /** Whether the window replaces a pinned one. */
  readonly isPinned?: boolean;
}

const smallCalendarPath = '/tray';
export const smallCalendarSize: Size = { width: 360, height: 660 };

export function smallCalendarAddress(app: string, { place, mainSize, isPinned }: SmallCalendarPage): string {
  const address = new URL(app);
  address.pathname = smallCalendarPath;
  if (place) address.searchParams.set('place', `${place.x},${place.y}`);
  address.searchParams.set('main', `${mainSize.width},${mainSize.height}`);
  if (isPinned) address.searchParams.set('pinned', '');
  return address.href;
}

/** Reads it from an address; null for every other page of the app. */
export function readSmallCalendarAddress(page: string): SmallCalendarPage | null {
  const { pathname, searchParams } = new URL(page);
  if (pathname !== smallCalendarPath) return null;
  const pairOf = (name: string) => (searchParams.get(name) ?? '').split(',').map(Number);
  const [x, y] = pairOf('place');
  const [width, height] = pairOf('main');
  return {
    place: x !== undefined && y !== undefined ? { x, y } : null,
    mainSize: { width: width || 1280, height: height || 800 },
    isPinned: searchParams.has('pinned'),
  };
}
