import { Debouncer } from '../../base/async/debouncer.ts';
import type { Clock } from '../../base/time/clock.ts';
import type { WindowFrame } from '../remote/remote_windows.ts';
import { readSmallCalendarAddress } from '../tray.ts';
import { reloadPage } from './reload_page.tsx';

export class BrowserWindowFrame implements WindowFrame {
  constructor(private readonly clock: Clock) {}

  setTitle(title: string): void {
    document.title = title;
  }

  close(): void {
    window.close();
  }

  reload(): void {
    reloadPage();
  }

  listenForSize(changed: (width: number, height: number) => void): void {
    // A tab shares its window with others, whose size is no business of this app.
    if (!matchMedia('(display-mode: standalone)').matches) return;
    const tell = new Debouncer(this.clock, 500, () => {
      if (!readSmallCalendarAddress(location.href)) changed(outerWidth, outerHeight);
    });
    window.addEventListener('resize', () => tell.schedule());
  }

  listenForCookies(changed: (cookies: string) => void): void {
    cookieStore.addEventListener('change', () => changed(document.cookie));
  }
}
