/*
 * Exports a tab whose page is SpecialDaysTab with the kind fixed to birthday.
 */
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';
import { fetchSpecialDays, SpecialDaysTab } from './special_days_tab.tsx';

export const tab: RegisteredTab = {
  id: 'birthday',
  Page: () => <SpecialDaysTab kind="birthday" />,
  fetchPage: fetchSpecialDays,
};
