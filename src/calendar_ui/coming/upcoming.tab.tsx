import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

export const tab: RegisteredTab = {
  id: 'upcoming',
  Page: fetchedPage(async () => (await import('./upcoming_tab_page.tsx')).UpcomingTabPage),
};
