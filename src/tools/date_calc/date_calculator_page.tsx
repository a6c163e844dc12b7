/*
 * Renders the calculator: a header with segmented tabs, and below it the pages of these tabs. One
 * state object lives here and supplies the controller that keeps header and pages on the same tab.
 * The rules go down to the tabs as props, and a tab's choice of rule comes back up to the state,
 * which gives the tabs that use it new rules.
 */
import { useContext } from 'react';
import { PageHeader } from '../../ui_common/pages/page_header.tsx';
import { TabHeader } from '../../ui_common/pages/tab_header.tsx';
import { SlidingSegmentedTabs } from '../../ui_common/segments/sliding_segmented_tabs.tsx';
import { TabPages } from '../../ui_common/segments/tab_pages.tsx';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import { DateCalculatorState } from './date_calculator.ts';
import styles from './date_calculator_page.module.css';
import { DateDifferenceTab } from './date_difference_tab.tsx';
import { DateShiftTab } from './date_shift_tab.tsx';
import { SolarLunarConverterTab } from './solar_lunar_converter_tab.tsx';

/** 日期计算. `embedded` is for the tab of the home page. */
export function DateCalculatorPage({ embedded = false }: { readonly embedded?: boolean }) {
  const services = useContext(ServicesContext);
  const calculator = useViewState(DateCalculatorState, { services });
  const { rules, tabs } = calculator;
  // Both tabs that tell workdays receive the same rules, so a choice in one holds in the other.
  // The converter does without them.
  const shared = { rules, onRuleChange: (adjusted: boolean) => calculator.chooseRule(adjusted) };
  // Header and pages take the same list, so the order of the tabs cannot differ between them.
  const pages = [
    { label: '日期间隔', content: <DateDifferenceTab {...shared} /> },
    { label: '日期推算', content: <DateShiftTab {...shared} /> },
    { label: '公农历换算', content: <SolarLunarConverterTab /> },
  ];
  const Header = embedded ? TabHeader : PageHeader;
  return (
    <div className={styles.page}>
      <Header title={<SlidingSegmentedTabs label="日期计算" controller={tabs} tabs={pages} />} />
      <TabPages controller={tabs} pages={pages} />
    </div>
  );
}
