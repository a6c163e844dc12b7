/*
 * Registers the tab of this section. The page is built from the same dynamic import that is handed
 * out as fetchPage.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

const fetchPage = async () => (await import('./overview/holiday_overview_page.tsx')).HolidayOverviewTab;

/** 节日节气 */
export const tab: RegisteredTab = {
  id: 'festivals',
  Page: fetchedPage(fetchPage),
  fetchPage,
};
