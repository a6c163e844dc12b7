import type { ChildProcess } from 'node:child_process';
import { type SmallCalendarPage, smallCalendarAddress, smallCalendarSize } from '../src/platform/tray.ts';
import { addressToGoOn } from '../src/platform/windows.ts';
import { findBrowser, openAppWindow, openInUsualBrowser, type WindowSize } from './browser.ts';

type Say = (text: string) => void;

const apology =
  '窗口没有打开。请在任意浏览器中打开上面的地址。 (Please open the address above in any browser.)';
/** Milliseconds that a window may take to come. */
const openingTime = 5_000;

/** The app's windows in the user's browser. */
export class AppWindows {
  /** The process of the first window has all others, too: those started later only tell it of theirs. */
  private browser: ChildProcess | null = null;
  private openedAt = 0;

  constructor(
    private readonly dataFolder: string,
    private readonly say: Say,
  ) {}

  /** Opens a window in which the app goes on, also when another one has it. */
  openMain(app: string, size: WindowSize): void {
    this.open(addressToGoOn(app), size);
  }

  openSmallCalendar(app: string, page: SmallCalendarPage): void {
    // An icon is easily pressed twice.
    if (Date.now() - this.openedAt < openingTime) return;
    // Without a window of its own, the small calendar would fill a whole page of the browser.
    if (!findBrowser()) this.openMain(app, page.mainSize);
    else this.open(smallCalendarAddress(app, page), smallCalendarSize);
  }

  close(): void {
    this.browser?.kill();
  }

  /** Opens a window. Where none comes, the user hears what else to do. */
  private open(address: string, size: WindowSize): void {
    this.openedAt = Date.now();
    const program = findBrowser();
    const apologize = () => this.say(apology);
    try {
      if (!program) {
        openInUsualBrowser(this.dataFolder, address, size)
          .on('error', apologize)
          .on('exit', code => code && apologize());
        return;
      }
      const browser = openAppWindow(program, this.dataFolder, address, size);
      browser.on('error', apologize).on('exit', code => {
        if (code) apologize();
        if (this.browser === browser) this.browser = null;
      });
      browser.unref();
      this.browser ??= browser;
    } catch (error) {
      console.error('[AppWindows]', error);
      apologize();
    }
  }
}
