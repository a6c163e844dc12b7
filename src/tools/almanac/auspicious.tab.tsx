/*
 * Registers the tab and loads its page only when first drawn; `lazy` wants a default export, so
 * the named one is wrapped.
 */
import { lazy } from 'react';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

export const tab: RegisteredTab = {
  id: 'auspicious',
  Page: lazy(async () => ({ default: (await import('./almanac_tabs.tsx')).AuspiciousTab })),
  hasSettingsButton: true,
};
