/*
 * Describes the tab with the id 'overview', whose page module is imported only once `fetchPage` is
 * called.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

const fetchPage = async () => (await import('./overview_page.tsx')).OverviewPage;

/** 我的主页 */
export const tab: RegisteredTab = {
  id: 'overview',
  Page: fetchedPage(fetchPage),
  fetchPage,
};
