import { lazy } from 'react';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

export const tab: RegisteredTab = {
  id: 'almanac_detail',
  Page: lazy(async () => ({ default: (await import('./almanac_tabs.tsx')).AlmanacDetailTab })),
  hasSettingsButton: true,
};
