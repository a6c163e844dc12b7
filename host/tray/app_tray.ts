import type { WindowTray } from '../../device/windows/serve_window.ts';
import type { TrayAbilities } from '../../src/platform/tray.ts';
import { openSessionBus } from '../device/session_bus.ts';
import { readPixmaps } from './icon_pixmaps.ts';
import type { LogInStart } from './log_in_start.ts';
import { ScriptIcon } from './script_icon.ts';
import type { TrayIcon, TrayPresses } from './tray_icon.ts';

interface TrayPictures {
  /** The icon in the sizes of panels. */
  readonly pixmaps: string;
  readonly picture: string;
}

interface AppTrayNeeds {
  readonly pictures: TrayPictures;
  /** Null for examples, which nobody needs each day. */
  readonly logInStart: LogInStart | null;
  readonly presses: TrayPresses;
}

/** Stands in for the tray in a start that leaves the desktop alone. */
export const noTray: WindowTray = {
  abilities: async () => ({ icon: false, startsAtLogIn: null }),
  async startAtLogIn() {},
};

/** Milliseconds that a window may take to start. */
const startTime = 2_000;

/** The icon in the tray, and the start of the app at log-in. */
export class AppTray implements WindowTray {
  private icon: TrayIcon | null = null;
  private opening: Promise<void> | null = null;
  private isWanted = true;

  constructor(private readonly needs: AppTrayNeeds) {}

  /** Whether the user can reach the app without a window. */
  get hasIcon(): boolean {
    return this.isWanted && this.icon?.hasPlace === true;
  }

  get startsAtLogIn(): boolean {
    return this.needs.logInStart?.isOn === true;
  }

  async abilities(): Promise<TrayAbilities> {
    await this.open();
    const startsAtLogIn = await this.lookAtLogIn();
    return { icon: this.icon?.hasPlace === true, startsAtLogIn };
  }

  async startAtLogIn(isWanted: boolean): Promise<void> {
    await this.needs.logInStart?.switch(isWanted);
  }

  /** Opens the icon when there is time for it: the first window has more urgent things to do. */
  openSoon(isAtOnce: boolean): void {
    const open = () => Promise.all([this.open(), this.lookAtLogIn()]);
    setTimeout(() => void open(), isAtOnce ? 0 : startTime).unref();
  }

  show(isWanted: boolean): void {
    this.isWanted = isWanted;
    this.icon?.show(isWanted);
  }

  private open(): Promise<void> {
    this.opening ??= this.findIcon().then(
      icon => {
        this.icon = icon;
        icon?.show(this.isWanted);
      },
      // The app is there all the same.
      error => console.error('[AppTray]', error),
    );
    return this.opening;
  }

  private async lookAtLogIn(): Promise<boolean | null> {
    try {
      return (await this.needs.logInStart?.look()) ?? null;
    } catch (error) {
      console.error('[AppTray]', error);
      return null;
    }
  }

  private async findIcon(): Promise<TrayIcon | null> {
    const { pictures, presses } = this.needs;
    if (process.platform !== 'linux') return new ScriptIcon(pictures.picture, presses);
    const bus = await openSessionBus();
    if (!bus) return null;
    // The library of the bus is for desktops alone.
    const { PanelIcon } = await import('./panel_icon.ts');
    const icon = new PanelIcon(bus, await readPixmaps(pictures.pixmaps), presses);
    await icon.start();
    return icon;
  }
}
