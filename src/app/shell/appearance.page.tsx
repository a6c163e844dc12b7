import { lazy } from 'react';
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';

export const AppearancePage = lazy(async () => ({
  default: (await import('./appearance_page.tsx')).AppearancePage,
}));

export const pages = [
  registerPage(settingsPageKey, { title: '设置', width: 560, height: 520, Page: AppearancePage }),
];
