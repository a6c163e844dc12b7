/*
 * Registers the cycle page as a tab, loading its code by dynamic import through one shared loader.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

const fetchPage = async () => (await import('./cycle_page.tsx')).CyclePage;
const Page = fetchedPage(fetchPage);

/** The tab 生理周期. */
export const tab: RegisteredTab = {
  id: 'cycle',
  Page: () => <Page embedded />,
  fetchPage,
};
