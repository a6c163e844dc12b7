import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';
import { CalendarPage } from './calendar_page.tsx';

/** The first page that people see: it waits for no file. */
export const tab: RegisteredTab = { id: 'calendar', Page: CalendarPage };
