import { accountPageKey } from '../../app_state/main_pages.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';

export const pages = [
  registerPage(accountPageKey, {
    title: '账号信息',
    width: 480,
    height: 680,
    Page: fetchedPage(async () => (await import('./account_page.tsx')).AccountPage),
    hasOwnHeader: true,
  }),
];
