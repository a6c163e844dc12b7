import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';
import { useFetched } from '../../ui_common/state/use_fetched.tsx';

const fetchPage = async () => (await import('./tracker_page.tsx')).TrackerPage;

function RecordTab() {
  const Page = useFetched(fetchPage, true);
  return Page && <Page />;
}

/** 追踪 */
export const tab: RegisteredTab = {
  id: 'record',
  Page: RecordTab,
  fetchPage,
  async create(services) {
    const { createTracker } = await import('../list/create_tracker.tsx');
    await createTracker(services);
  },
};
