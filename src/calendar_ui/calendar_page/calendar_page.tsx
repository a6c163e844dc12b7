/*
 * Lays out the calendar tab as a bar above the month view and links them through one page state.
 * Title, pager buttons and view share the same months controller, so a step made in one shows in
 * the others.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import { MonthView } from '../../month_grid/months/month_view.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './calendar_page.module.css';
import { CalendarPageState } from './calendar_page.ts';
import { CalendarPageTitle } from './calendar_page_title.tsx';
import { CalendarPager } from './calendar_pager.tsx';

/** The page of the calendar tab. */
export function CalendarPage() {
  const { clock } = useService(deviceKey);
  const page = useViewState(CalendarPageState, { clock });
  // Previous and next go straight to `months`, while today goes through `page`, because it must
  // also move the selection.
  const { months, selection } = page;
  return (
    <div className={styles.page}>
      <header className={styles.bar}>
        <CalendarPageTitle months={months} />
        <CalendarPager
          previousTooltip="上一页"
          nextTooltip="下一页"
          onPrevious={() => months.showPrevious()}
          onToday={() => page.returnToday()}
          onNext={() => months.showNext()}
        />
      </header>
      <div className={styles.view}>
        <MonthView months={months} selection={selection} />
      </div>
    </div>
  );
}
