import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

const fetchPage = async () => (await import('./weather_page.tsx')).WeatherPage;

/** The tab 天气. */
export const tab: RegisteredTab = {
  id: 'weather',
  Page: fetchedPage(fetchPage),
  fetchPage,
};
