import type { FolderStart } from '../app_state/folder_start.ts';
import type { Services } from '../app_state/services.ts';
import { itemOpenerKey } from '../events/range/item_opener.ts';
import { openLayersKey } from '../ui_common/dialogs/open_layers.ts';
import { CalendarPages, calendarPagesKey } from './page/calendar_pages.ts';
import { ItemPanels, itemPanelsKey } from './panel/item_panels.ts';

export function startCalendarUi(services: Services): FolderStart {
  const panels = new ItemPanels(services.get(openLayersKey));
  services
    .provide(itemPanelsKey, panels)
    .provide(itemOpenerKey, panels)
    .provide(calendarPagesKey, new CalendarPages());
  return {};
}
