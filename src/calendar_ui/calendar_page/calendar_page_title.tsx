/*
 * Shows the year and month of a months controller as a heading that follows its changes. A press
 * opens a panel for year and month, and the choice goes back to the controller, whose change then
 * updates the heading.
 */
import ArrowDropDownRounded from '@mui/icons-material/ArrowDropDownRounded';
import ButtonBase from '@mui/material/ButtonBase';
import { useContext, useRef, useSyncExternalStore } from 'react';
import type { MonthController } from '../../month_grid/months/month_controller.ts';
import { showYearMonthPanel } from '../../month_grid/small/show_year_month_panel.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import styles from './calendar_page_title.module.css';

/** The month that is shown. Pressed, it lets the user choose another one. */
export function CalendarPageTitle({ months }: { readonly months: MonthController }) {
  const services = useContext(ServicesContext);
  const title = useRef<HTMLHeadingElement>(null);
  // The snapshot must stay the same object between changes, or React would keep rendering again.
  const month = useSyncExternalStore(
    changed => months.month.listen(changed),
    () => months.month.value,
  );

  async function chooseMonth(): Promise<void> {
    // The panel needs the heading as its anchor, so nothing opens while the heading isn't mounted.
    if (!title.current) return;
    const chosen = await showYearMonthPanel(services.get(presenterKey), month, title.current);
    // Leaving the panel without a choice keeps the month as it is.
    if (chosen) months.showDate(chosen);
  }

  const name = `${month.year}年${month.month}月`;
  return (
    <h1 ref={title} className={styles.title} aria-live="polite">
      <ButtonBase
        className={styles.button}
        aria-label={`${name}，选择年月`}
        aria-haspopup="dialog"
        onClick={chooseMonth}
      >
        <span className={styles.year}>{month.year}年</span>
        {month.month}月
        <ArrowDropDownRounded />
      </ButtonBase>
    </h1>
  );
}
