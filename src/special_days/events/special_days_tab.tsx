import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { SpecialDayKind } from '../form/special_day_kind.ts';

export const fetchSpecialDays = async () => (await import('./list/special_days_page.tsx')).SpecialDaysPage;
const Page = fetchedPage(fetchSpecialDays);

/** All three tabs show the same page, each beginning with its own kind. */
export function SpecialDaysTab({ kind }: { readonly kind: SpecialDayKind }) {
  return <Page kind={kind} isTab />;
}
