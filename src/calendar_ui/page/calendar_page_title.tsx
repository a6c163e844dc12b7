/*
 * Shows the year and month in sight as the heading of the page, and in the month view of a page
 * that is not embedded makes it a button. A press either switches the page to its year view or
 * asks for a month in a panel, and the answer goes back through the page, which moves the
 * selection and the view together.
 */
import ArrowDropDownRounded from '@mui/icons-material/ArrowDropDownRounded';
import ButtonBase from '@mui/material/ButtonBase';
import { useContext, useRef } from 'react';
import { monthText } from '../../calendar_core/days/date_texts.ts';
import { dayInMonth } from '../../month_grid/month_geometry.ts';
import { showYearMonthPanel } from '../../month_grid/small/show_year_month_panel.tsx';
import { presenterKey } from '../../ui_common/dialogs/presenter.ts';
import { ServicesContext } from '../../ui_common/state/services_context.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { CalendarPageState } from './calendar_page.ts';
import styles from './calendar_page_title.module.css';

/**
 * Names the time that is shown. In a month, a press on it leads to the year, or to another month while there is no year
 * to see.
 */
export function CalendarPageTitle({ page }: { readonly page: CalendarPageState }) {
  const services = useContext(ServicesContext);
  const title = useRef<HTMLHeadingElement>(null);
  const { control, selection, viewId, props } = page;
  // A view with a month of its own is followed through that, since it can move on while the chosen
  // day stays. Otherwise the selection is followed, and the title changes with the chosen day.
  const month = useNotifier(control.month ?? selection, () => control.month?.value ?? page.date);

  async function press(): Promise<void> {
    if (page.hasView('year')) {
      // The button is about to go, so the title takes its focus.
      title.current?.focus({ preventScroll: true });
      page.selectCalendarView('year');
    } else if (title.current) {
      const chosen = await showYearMonthPanel(services.get(presenterKey), month, title.current);
      // Closing the panel without a choice changes nothing. The day number is read after the
      // await, so it is that of the day chosen by then.
      if (chosen) page.showDate(dayInMonth(chosen, page.date.day));
    }
  }

  const text =
    viewId === 'year' ? (
      `${month.year}年`
    ) : (
      <>
        <span className={styles.besideMonth}>{month.year}年</span>
        {month.month}月
      </>
    );
  // The negative `tabIndex` lets `press` focus the heading by script without making it a tab stop.
  return (
    <h1 ref={title} tabIndex={-1} className={styles.title} aria-live="polite">
      {viewId === 'month' && !props.embedded ? (
        <ButtonBase
          className={styles.button}
          aria-label={`${monthText(month)}，选择年月`}
          aria-haspopup={page.hasView('year') ? undefined : 'dialog'}
          onClick={press}
        >
          {text}
          <ArrowDropDownRounded />
        </ButtonBase>
      ) : (
        text
      )}
    </h1>
  );
}
