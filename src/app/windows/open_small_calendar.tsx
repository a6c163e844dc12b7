import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { drawInWindow } from '../../ui_common/own_window/draw_in_window.tsx';
import { fetchStyles } from '../../ui_common/own_window/share_styles.tsx';
import { boxAtTray } from './place_window.tsx';
import { SmallCalendar } from './small_calendar.tsx';
import { smallCalendarServices } from './small_calendar_services.ts';
import { SmallCalendarWindow } from './small_calendar_window.ts';

/** The name by which the small window finds that of the app. */
const mainName = 'main';

/** Prepares the small calendar in a window of its own, which that of the app draws. */
export async function createSmallCalendar(services: Services): Promise<SmallCalendarWindow> {
  await fetchStyles();
  let own: Window | null = null;
  const { services: around, lead } = smallCalendarServices(services, () => {
    window.name = mainName;
    // The main window comes forward, also when it is minimised, but only if the small one asks for it after a press
    // there.
    own?.open('', mainName);
    frame.close();
  });
  const presenter = around.get(presenterKey);
  const frame = new SmallCalendarWindow({
    clock: services.get(deviceKey).clock,
    holdsText: () => presenter.holdsTypedText,
    isCovered: () => own?.document.hidden === true,
    open(icon) {
      const { left, top, width, height } = boxAtTray(icon);
      const place = `popup,left=${left},top=${top},width=${width},height=${height}`;
      const opened = window.open('', '_blank', place);
      if (!opened) return () => {};
      own = opened;
      drawInWindow(around, opened, 'Corvel日历', <SmallCalendar {...{ frame, lead }} />);
      opened.addEventListener('pagehide', () => own === opened && frame.close());
      followFrame(opened, frame);
      return () => {
        // Questions that are still open there would be asked again by the next small calendar.
        around.get(openLayersKey).closeDownTo(0);
        opened.close();
      };
    },
  });
  return frame;
}

/**
 * Closes the small calendar when the user presses elsewhere. Where typed text would be lost, the browser asks before it
 * closes the window.
 */
export function followFrame(own: Window, frame: SmallCalendarWindow): Cancel {
  const listening = new AbortController();
  const { signal } = listening;
  // The focus may only have gone to another part of the page.
  own.addEventListener('blur', () => own.document.hasFocus() || frame.left(), { signal });
  own.addEventListener('beforeunload', event => frame.holdsText && event.preventDefault(), { signal });
  return () => listening.abort();
}
