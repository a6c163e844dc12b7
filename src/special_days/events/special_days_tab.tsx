import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import type { SpecialDayKind } from '../form/special_day_kind.ts';

export const fetchSpecialDays = async () => (await import('./list/special_days_page.tsx')).SpecialDaysPage;
const Page = fetchedPage(fetchSpecialDays);

/** One of three tabs, which all show the same page. Each begins with its own kind. */
export function SpecialDaysTab({ kind }: { readonly kind: SpecialDayKind }) {
  return <Page kind={kind} isTab />;
}
