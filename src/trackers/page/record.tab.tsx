/*
 * Registers the tracker tab and loads the page, and the code for creating a tracker, by dynamic
 * import.
 */
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

const fetchPage = async () => (await import('./tracker_page.tsx')).TrackerPage;

/** The tab 追踪. */
export const tab: RegisteredTab = {
  id: 'record',
  Page: fetchedPage(fetchPage),
  fetchPage,
  searchHint: '搜索追踪',
  async create(services) {
    // Loaded on the first call; later calls get the same module.
    const { createTracker } = await import('../list/create_tracker.tsx');
    await createTracker(services);
  },
};
