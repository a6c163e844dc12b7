import { fetchedPage } from '../../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../../ui_common/pages/registered_page.tsx';
import { agreementPageKey, privacyPageKey } from './legal_pages.ts';

export const pages = [
  registerPage(agreementPageKey, {
    title: '用户协议',
    width: 640,
    height: 680,
    Page: fetchedPage(async () => (await import('./legal_text.tsx')).Agreement),
  }),
  registerPage(privacyPageKey, {
    title: '隐私政策',
    width: 640,
    height: 680,
    Page: fetchedPage(async () => (await import('./legal_text.tsx')).PrivacyPolicy),
  }),
];
