/*
 * Registers the calculator as a page with a header of its own, and imports the component
 * dynamically, so that its code can load apart from this registration.
 */
import { dateCalculatorPageKey } from '../../calendar_ui/almanac_tab/almanac_pages.ts';
import { fetchedPage } from '../../ui_common/pages/fetched_page.tsx';
import { registerPage, toolPageSize } from '../../ui_common/pages/registered_page.tsx';

const Calculator = fetchedPage(async () => {
  const { DateCalculatorPage } = await import('./date_calculator_page.tsx');
  // The wrapper passes no props, so the page is not `embedded`.
  return () => <DateCalculatorPage />;
});

export const pages = [
  registerPage(dateCalculatorPageKey, {
    title: '日期计算',
    ...toolPageSize,
    Page: Calculator,
    hasOwnHeader: true,
  }),
];
