import { settingsPageKey } from '../../app_state/main_pages.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';

export const fetchSettingsPage = async () => (await import('./settings_page.tsx')).SettingsPage;
export const SettingsPage = fetchedPage(fetchSettingsPage);

export const pages = [
  registerPage(settingsPageKey, {
    title: '设置',
    width: 840,
    height: 680,
    Page: SettingsPage,
    hasOwnHeader: true,
  }),
];
