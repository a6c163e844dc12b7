import { useFetched } from '../../ui_common/state/use_fetched.tsx';
import type { SpecialDayKind } from '../form/special_day_kind.ts';

export const fetchSpecialDays = async () => (await import('./list/special_days_page.tsx')).SpecialDaysPage;

/** All three tabs show the same page, each beginning with its own kind. */
export function SpecialDaysTab({ kind }: { readonly kind: SpecialDayKind }) {
  const Page = useFetched(fetchSpecialDays, true);
  return Page && <Page kind={kind} isTab />;
}
