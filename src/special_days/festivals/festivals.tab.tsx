import { lazy } from 'react';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

const fetchPage = async () => (await import('./overview/holiday_overview_page.tsx')).HolidayOverviewTab;

/** 节日节气 */
export const tab: RegisteredTab = {
  id: 'festivals',
  Page: lazy(async () => ({ default: await fetchPage() })),
  fetchPage,
  hasSettingsButton: true,
};
