import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { signInPageKey } from './open_sign_in_page.ts';

export const pages = [
  registerPage(signInPageKey, {
    title: '欢迎使用 Corvel日历',
    ...{ width: 360, height: 720, fitsContent: true },
    Page: fetchedPage(async () => (await import('./sign_in_page.tsx')).SignInPage),
    hasOwnHeader: true,
  }),
];
