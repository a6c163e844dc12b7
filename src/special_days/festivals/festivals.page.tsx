/*
 * Registers the page with all sections under its key. Its component comes from a dynamic import,
 * so registering it does not load the page's module.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage, toolPageSize } from '../../ui_common/pages/registered_page.tsx';
import { holidayOverviewPageKey } from './festival_pages.ts';

const Overview = fetchedPage(
  async () => (await import('./overview/holiday_overview_page.tsx')).HolidayOverviewPage,
);

export const pages = [
  registerPage(holidayOverviewPageKey, {
    title: '节日节气',
    ...toolPageSize,
    Page: Overview,
    hasOwnHeader: true,
  }),
];
