import type { TrayPlace } from '../../src/platform/tray.ts';

/** What the user can press. */
export interface TrayPresses {
  /** A press on the icon itself, at this place if the desktop tells it. */
  openCalendar(place: TrayPlace | null): void;
  openApp(): void;
  quit(): void;
}

export interface TrayIcon {
  /** Whether the desktop shows such icons, at the moment. */
  readonly hasPlace: boolean;
  show(isShown: boolean): void;
}

export const appName = 'Corvel日历';

export const menuEntries: readonly { readonly label: string; readonly press: 'openApp' | 'quit' }[] = [
  { label: `打开${appName}`, press: 'openApp' },
  { label: '退出', press: 'quit' },
];
