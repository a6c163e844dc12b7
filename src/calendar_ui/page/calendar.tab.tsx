import { itemEditorKey } from '../../events/operations/item_editor.ts';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';
import { CalendarPage } from './calendar_page.tsx';
import { calendarPagesKey } from './calendar_pages.ts';

/** The first page that people see. It is in the first file, so that it waits for no other. */
export const tab: RegisteredTab = {
  id: 'calendar',
  Page: CalendarPage,
  create: services => {
    const start = services.get(calendarPagesKey).top?.newItemDay;
    void services.get(itemEditorKey).showEventEditor({ start });
  },
  returnToStart: services => services.get(calendarPagesKey).top?.returnToday(),
};
