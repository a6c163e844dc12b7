import { fetchedPage } from '../../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../../ui_common/pages/registered_page.tsx';
import { completeProfilePageKey } from './complete_profile.ts';

export const pages = [
  registerPage(completeProfilePageKey, {
    title: '完善账号信息',
    ...{ width: 400, height: 720, fitsContent: true },
    Page: fetchedPage(async () => (await import('./complete_profile_page.tsx')).CompleteProfilePage),
  }),
];
