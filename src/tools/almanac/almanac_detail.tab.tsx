/*
 * Registers the almanac details as a tab whose code is imported on demand.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

export const tab: RegisteredTab = {
  id: 'almanac_detail',
  Page: fetchedPage(async () => (await import('./almanac_tabs.tsx')).AlmanacDetailTab),
};
