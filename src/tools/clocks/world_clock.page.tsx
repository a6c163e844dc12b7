/*
 * Registers the world clock page under its key, with its title and size. The dynamic import keeps
 * the page's own code out of this module.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage, toolPageSize } from '../../ui_common/pages/registered_page.tsx';
import { worldClockPageKey } from './world_clock_page_key.ts';

const WorldClockPage = fetchedPage(async () => (await import('./world_clock_page.tsx')).WorldClockPage);

export const pages = [
  registerPage(worldClockPageKey, {
    title: '世界时钟',
    ...toolPageSize,
    Page: WorldClockPage,
    hasOwnHeader: true,
  }),
];
