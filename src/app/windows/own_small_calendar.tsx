import { useContext, useEffect, useState } from 'react';
import { appMomentsKey } from '../../app_state/app_moments.ts';
import { deviceKey } from '../../app_state/device_services.ts';
import { pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { Cancel } from '../../base/time/clock.ts';
import { itemPanelsKey } from '../../calendar_ui/panel/item_panels.ts';
import { readSmallCalendarAddress, smallCalendarAddress, type TrayPlace } from '../../platform/tray.ts';
import { addressToGoOn } from '../../platform/windows.ts';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { OpenedPages } from '../shell/opened_pages.ts';
import { followFrame } from './open_small_calendar.tsx';
import { boxAtTray } from './place_window.tsx';
import { SmallCalendar } from './small_calendar.tsx';
import { smallCalendarServices } from './small_calendar_services.ts';
import { SmallCalendarWindow } from './small_calendar_window.ts';

interface OwnSmallCalendarProps {
  /** Makes this window the main one, with the home page drawn when the call returns. */
  readonly showMain: () => void;
}

/** The small calendar in place of the home page, where no other window is open that could draw it. */
export function OwnSmallCalendar({ showMain }: OwnSmallCalendarProps) {
  const services = useContext(ServicesContext);
  const [small] = useState(() => smallCalendarServices(services, showMain));
  const [frame] = useState(() => ownFrame(services, small.services));
  useEffect(() => {
    const { tray, launches } = services.get(deviceKey);
    const panels = services.get(itemPanelsKey);
    const pages = services.get(pageOpenerKey);
    // What a pressed reminder or a link from outside opens needs the main window as well.
    panels.overPage = item => void small.lead(() => panels.overPage(item));
    const ends = [
      tray.listen(icon => frame.iconPressed(icon)),
      launches.arrivals.listen(showMain),
      pages instanceof OpenedPages ? pages.listen(showMain) : () => {},
      followFrame(window, frame),
    ];
    return () => {
      for (const end of ends) end();
    };
  }, [services, small, frame, showMain]);
  return (
    <ServicesContext value={small.services}>
      <SmallCalendar frame={frame} lead={small.lead} />
    </ServicesContext>
  );
}

/**
 * Opens the small calendar once more, since only a new window comes to the front. This one closes, and leaves it the
 * data.
 */
function openAnew(place: TrayPlace | null): Cancel {
  const small = readSmallCalendarAddress(location.href);
  if (small) {
    const address = smallCalendarAddress(location.href, { ...small, place, isPinned: true });
    const { left, top, width, height } = boxAtTray(place);
    const box = `left=${left},top=${top},width=${width},height=${height}`;
    window.open(addressToGoOn(address), '_blank', `popup,noopener,${box}`);
  }
  return () => {};
}

function ownFrame(main: Services, small: Services): SmallCalendarWindow {
  const { clock, windows } = main.get(deviceKey);
  const presenters = [main, small].map(services => services.get(presenterKey));
  const close = async () => {
    const saves = main.get(appMomentsKey).tasksAt('save');
    // Saved first, or else the browser would ask about what still waits.
    await Promise.allSettled(saves.map(async ({ run }) => run()));
    windows.close();
  };
  const frame = new SmallCalendarWindow(
    {
      clock,
      holdsText: () => presenters.some(({ holdsTypedText }) => holdsTypedText),
      isCovered: () => document.hidden,
      open: openAnew,
    },
    () => void close(),
  );
  frame.isPinned = readSmallCalendarAddress(location.href)?.isPinned === true;
  return frame;
}
