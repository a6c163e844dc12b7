/*
 * Exports a tab whose page is SpecialDaysTab with the kind fixed to anniversary.
 */
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';
import { fetchSpecialDays, SpecialDaysTab } from './special_days_tab.tsx';

export const tab: RegisteredTab = {
  id: 'anniversary',
  Page: () => <SpecialDaysTab kind="anniversary" />,
  fetchPage: fetchSpecialDays,
};
