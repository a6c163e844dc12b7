import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage, toolPageSize } from '../../ui_common/pages/registered_page.tsx';
import { holidayListPageKey, holidayOverviewPageKey } from './festival_pages.ts';

const Overview = fetchedPage(
  async () => (await import('./overview/holiday_overview_page.tsx')).HolidayOverviewPage,
);

const List = fetchedPage(async () => (await import('./list/holiday_list_page.tsx')).HolidayListPage);

export const pages = [
  registerPage(holidayOverviewPageKey, {
    title: '节日节气',
    ...toolPageSize,
    Page: Overview,
    hasOwnHeader: true,
  }),
  registerPage(holidayListPageKey, {
    title: '节日管理',
    width: 520,
    height: 680,
    Page: List,
    hasOwnHeader: true,
  }),
];
