/*
 * Registers the three pages about periods, each with its key, title and size. The page components
 * come through dynamic imports inside the functions given to fetchedPage; static imports here
 * would load their code together with this list.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { cyclePageKey, cycleSettingsPageKey, cycleStatisticsPageKey } from './cycle_pages.ts';

export const pages = [
  registerPage(cyclePageKey, {
    title: '生理周期',
    width: 560,
    height: 760,
    Page: fetchedPage(async () => (await import('./cycle_page.tsx')).CyclePage),
    hasOwnHeader: true,
  }),
  registerPage(cycleStatisticsPageKey, {
    title: '记录与统计',
    width: 480,
    height: 720,
    Page: fetchedPage(
      async () => (await import('../statistics/cycle_statistics_page.tsx')).CycleStatisticsPage,
    ),
    hasOwnHeader: true,
  }),
  registerPage(cycleSettingsPageKey, {
    title: '周期设置',
    width: 480,
    height: 680,
    Page: fetchedPage(async () => (await import('../reminder/cycle_settings_sheet.tsx')).CycleSettingsSheet),
    hasOwnHeader: true,
  }),
];
