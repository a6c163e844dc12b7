import { lazy } from 'react';
import { dateCalculatorPageKey } from '../../calendar_ui/almanac_tab/almanac_pages.ts';
import { registerPage, toolPageSize } from '../../ui_common/pages/registered_page.tsx';

const Calculator = lazy(async () => {
  const { DateCalculatorPage } = await import('./date_calculator_page.tsx');
  return { default: () => <DateCalculatorPage /> };
});

export const pages = [
  registerPage(dateCalculatorPageKey, {
    title: '日期计算',
    ...toolPageSize,
    Page: Calculator,
    hasOwnHeader: true,
  }),
];
