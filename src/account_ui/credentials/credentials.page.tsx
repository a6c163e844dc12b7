import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { bindPageKey } from './open_bind_page.ts';
import { passwordPageKey } from './open_password_page.ts';

const form = { width: 360, height: 640, fitsContent: true };

export const pages = [
  registerPage(bindPageKey, {
    ...form,
    title: ({ kind }) => (kind === 'phone' ? '绑定手机号' : '绑定邮箱'),
    Page: fetchedPage(async () => (await import('./bind_page.tsx')).BindPage),
  }),
  registerPage(passwordPageKey, {
    ...form,
    title: ({ title }) => title,
    Page: fetchedPage(async () => (await import('./password_page.tsx')).PasswordPage),
  }),
];
