/*
 * Passes the input of an opened page on as the kind of SpecialDaysPage.
 */
import type { SpecialDayKind } from '../../form/special_day_kind.ts';
import { SpecialDaysPage } from './special_days_page.tsx';

export function OpenedSpecialDaysPage({ input: kind }: { readonly input: SpecialDayKind }) {
  return <SpecialDaysPage kind={kind} />;
}
