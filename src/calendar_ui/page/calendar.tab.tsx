import { itemEditorKey } from '../../events/operations/item_editor.ts';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';
import { CalendarPage } from './calendar_page.tsx';
import { calendarPagesKey } from './calendar_pages.ts';

/** The first page that people see: it waits for no file. */
export const tab: RegisteredTab = {
  id: 'calendar',
  Page: CalendarPage,
  create: services => {
    const start = services.get(calendarPagesKey).top?.newItemDay;
    void services.get(itemEditorKey).showEventEditor({ start });
  },
  returnToStart: services => services.get(calendarPagesKey).top?.returnToday(),
};
