/*
 * Describes the tab 'arrange' and loads its page, the months of a shift plan, through a dynamic
 * import.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

const fetchPage = async () => (await import('./calendar/shift_calendar_tab.tsx')).ShiftCalendarTab;

/** 排班日历 */
export const tab: RegisteredTab = {
  id: 'arrange',
  Page: fetchedPage(fetchPage),
  fetchPage,
};
