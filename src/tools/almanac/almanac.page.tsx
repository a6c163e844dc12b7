/*
 * Registers the three almanac pages under their keys: the details of a day, the choice of an
 * activity, and the days found for one. Each component is imported inside a function, so its code
 * is loaded only when that function is called. The small wrappers turn the single input of a
 * registered page into the props that the component expects.
 */
import type { DateTime } from '../../base/time/date_time.ts';
import { almanacDetailPageKey, luckyDaysPageKey } from '../../calendar_ui/almanac_tab/almanac_pages.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage, toolPageSize } from '../../ui_common/pages/registered_page.tsx';
import type { LuckyDaySearchProps } from './lucky_day_search.ts';
import { luckyDaySearchPageKey } from './lucky_day_search_page_key.ts';

const Detail = fetchedPage(async () => {
  const { AlmanacDetailPage } = await import('./almanac_detail_page.tsx');
  return ({ input }: { readonly input: DateTime }) => <AlmanacDetailPage date={input} />;
});

const Picker = fetchedPage(async () => {
  const { AuspiciousDayPickerPage } = await import('./lucky_day_picker_page.tsx');
  return ({ input }: { readonly input: DateTime | null }) => <AuspiciousDayPickerPage startDate={input} />;
});

const Search = fetchedPage(async () => {
  const { LuckyDaySearchPage } = await import('./lucky_day_search_page.tsx');
  // This input is already the full set of props, so it is spread; the other two pages take just a
  // date.
  return ({ input }: { readonly input: LuckyDaySearchProps }) => <LuckyDaySearchPage {...input} />;
});

export const pages = [
  registerPage(almanacDetailPageKey, { title: '黄历详情', width: 520, height: 620, Page: Detail }),
  registerPage(luckyDaysPageKey, { title: '择吉日', ...toolPageSize, Page: Picker }),
  registerPage(luckyDaySearchPageKey, {
    // The title depends on the input: a search for 嫁娶 is headed 宜嫁娶.
    title: ({ activity }) => `宜${activity}`,
    ...toolPageSize,
    Page: Search,
  }),
];
