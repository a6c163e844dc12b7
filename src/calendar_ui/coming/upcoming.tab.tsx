import { lazy } from 'react';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

export const tab: RegisteredTab = {
  id: 'upcoming',
  Page: lazy(async () => ({ default: (await import('./upcoming_tab_page.tsx')).UpcomingTabPage })),
};
