/*
 * Registers the search page under its key and loads the page's code through a dynamic import,
 * which runs only when fetchSearchPage is called.
 */
import { searchPageKey } from '../../app_state/main_pages.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';

export const fetchSearchPage = async () => (await import('./schedule_search_page.tsx')).ScheduleSearchPage;

export const pages = [
  registerPage(searchPageKey, {
    title: '搜索日程',
    width: 560,
    height: 560,
    hasOwnHeader: true,
    Page: fetchedPage(fetchSearchPage),
  }),
];
