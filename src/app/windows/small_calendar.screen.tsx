/*
 * Registers gallery views of the small calendar over sample data. Three of them draw the page in
 * place with different rows, on a frame that opens nothing; the last draws a button that runs the
 * opening code of the app itself.
 */
import { useContext, useState } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { SampleCards, type SampleRows } from '../../home/cards/sample_services.tsx';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { createSmallCalendar } from './open_small_calendar.tsx';
import { SmallCalendar } from './small_calendar.tsx';
import { smallCalendarServices } from './small_calendar_services.ts';
import { SmallCalendarWindow } from './small_calendar_window.ts';

export const screen: RegisteredScreen = {
  title: '托盘日历',
  views: {
    小日历: () => <Sample rows="filled" />,
    '小日历 空': () => <Sample rows="empty" />,
    '小日历 长标题': () => <Sample rows="longTitles" />,
    窗口: () => (
      <SampleCards>
        <OwnWindow />
      </SampleCards>
    ),
  },
};

function Sample({ rows }: { readonly rows: SampleRows }) {
  return (
    <SampleCards rows={rows}>
      <Page />
    </SampleCards>
  );
}

function Page() {
  const main = useContext(ServicesContext);
  // With an empty showMain, lead still asks to leave the sample's open layers and then runs the
  // action on the sample's own services.
  const [{ services, lead }] = useState(() => smallCalendarServices(main, () => {}));
  const [frame] = useState(() => {
    const { clock } = main.get(deviceKey);
    const none = () => false;
    // The page only reads and flips isPinned on its frame, so opening can be a stub.
    return new SmallCalendarWindow({ clock, open: () => () => {}, holdsText: none, isCovered: none });
  });
  return (
    <ServicesContext value={services}>
      <main>
        <SmallCalendar {...{ frame, lead }} />
      </main>
    </ServicesContext>
  );
}

/** A button that stands for the icon in the tray. */
function OwnWindow() {
  const services = useContext(ServicesContext);
  // Kept in state so that each press reaches the same window object, which remembers whether it is
  // open.
  const [calendar] = useState(() => createSmallCalendar(services));
  return (
    <button type="button" onClick={async () => (await calendar).iconPressed(null)}>
      打开
    </button>
  );
}
