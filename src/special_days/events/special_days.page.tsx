import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage, toolPageSize } from '../../ui_common/pages/registered_page.tsx';
import { specialDayPageKey, specialDaysPageKey } from './special_days_pages.ts';

export const pages = [
  registerPage(specialDaysPageKey, {
    title: '生日、纪念日、倒数日',
    ...toolPageSize,
    Page: fetchedPage(
      async () => (await import('./list/opened_special_days_page.tsx')).OpenedSpecialDaysPage,
    ),
    hasOwnHeader: true,
  }),
  registerPage(specialDayPageKey, {
    title: '特殊日',
    width: 480,
    height: 640,
    fitsContent: true,
    Page: fetchedPage(async () => (await import('./detail/special_day_page.tsx')).SpecialDayPage),
    hasOwnHeader: true,
  }),
];
