import { deviceKey } from '../../app_state/device_services.ts';
import { itemEditorKey } from '../../events/operations/item_editor.ts';
import { sharedSelection } from '../../month_grid/grid/day_selection.ts';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';
import { calendarPagesKey } from '../page/calendar_pages.ts';
import { AlmanacHomePage } from './almanac_home_page.tsx';

/** The tab where phones start. Its page is in the first file, so that it waits for no other. */
export const tab: RegisteredTab = {
  id: 'almanac',
  Page: AlmanacHomePage,
  create: services => {
    const start = sharedSelection(services).newItemDay(services.get(deviceKey).clock.today);
    void services.get(itemEditorKey).showEventEditor({ start });
  },
  returnToStart: services => services.get(calendarPagesKey).top?.returnToday(),
};
