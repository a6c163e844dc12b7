import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';
import { eventSharePageKey } from './event_sharer.ts';

export const pages = [
  registerPage(eventSharePageKey, {
    title: '分享日程',
    ...{ width: 540, height: 800, fitsContent: true },
    Page: fetchedPage(async () => (await import('./event_share_view.tsx')).EventShareView),
    hasOwnHeader: true,
  }),
];
