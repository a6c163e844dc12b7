/*
 * Registers the appearance page under the key of the settings page, with its code behind a dynamic
 * import of its own.
 */
import { settingsPageKey } from '../../app_state/main_pages.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';

export const AppearancePage = fetchedPage(async () => (await import('./appearance_page.tsx')).AppearancePage);

export const pages = [
  registerPage(settingsPageKey, { title: '设置', width: 560, height: 520, Page: AppearancePage }),
];
