/*
 * Registers the calculator as a tab, with the same fetch function for rendering it and for callers
 * that fetch it themselves.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

const fetchPage = async () => (await import('./date_calculator_page.tsx')).DateCalculatorPage;
const Page = fetchedPage(fetchPage);

export const tab: RegisteredTab = {
  id: 'date_calc',
  Page: () => <Page embedded />,
  fetchPage,
};
