/*
 * Registers the page of a tracker under `trackerPageKey`, titled with the tracker's name. The
 * page's code is imported dynamically, not along with this registration.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { trackerPageKey } from '../list/tracker_page_key.ts';

const TrackerDetailPage = fetchedPage(
  async () => (await import('./tracker_detail_page.tsx')).TrackerDetailPage,
);

export const pages = [
  registerPage(trackerPageKey, {
    title: ({ name }) => name,
    width: 760,
    height: 720,
    Page: TrackerDetailPage,
    hasOwnHeader: true,
  }),
];
