import type { DateTime } from '../../base/time/date_time.ts';
import { dateDetailsPageKey } from '../../calendar_ui/day/date_details_page_key.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage } from '../../ui_common/pages/registered_page.tsx';

const Details = fetchedPage(async () => {
  const { DateDetailsPage } = await import('./date_details_page.tsx');
  return ({ input }: { readonly input: DateTime }) => <DateDetailsPage date={input} />;
});

export const pages = [
  registerPage(dateDetailsPageKey, { title: '日期详情', width: 560, height: 560, Page: Details }),
];
