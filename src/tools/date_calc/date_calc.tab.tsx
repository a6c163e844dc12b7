import { lazy } from 'react';
import type { RegisteredTab } from '../../ui_common/pages/registered_page.tsx';

const fetchPage = async () => (await import('./date_calculator_page.tsx')).DateCalculatorPage;

export const tab: RegisteredTab = {
  id: 'date_calc',
  Page: lazy(async () => {
    const DateCalculatorPage = await fetchPage();
    return { default: () => <DateCalculatorPage embedded /> };
  }),
  fetchPage,
  hasSettingsButton: true,
};
