/*
 * Registers the statistics page under the key of the tracker charts; the dynamic import in a
 * callback keeps the component out of the static imports.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { trackerChartsPageKey } from '../detail/tracker_charts.tsx';

const TrackerStatsPage = fetchedPage(async () => (await import('./tracker_stats_page.tsx')).TrackerStatsPage);

export const pages = [
  registerPage(trackerChartsPageKey, {
    title: name => name,
    width: 760,
    height: 720,
    Page: TrackerStatsPage,
    hasOwnHeader: true,
  }),
];
