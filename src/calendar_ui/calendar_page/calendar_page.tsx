import { useSyncExternalStore } from 'react';
import { deviceKey } from '../../app_state/device_services.ts';
import { MonthView } from '../../month_grid/months/month_view.tsx';
import { useService } from '../../ui_common/state/services_context.tsx';
import { useViewState } from '../../ui_common/state/use_view_state.tsx';
import styles from './calendar_page.module.css';
import { CalendarPageState } from './calendar_page.ts';
import { CalendarPager } from './calendar_pager.tsx';

/** The page of the calendar tab. */
export function CalendarPage() {
  const { clock } = useService(deviceKey);
  const page = useViewState(CalendarPageState, { clock });
  return (
    <section className={styles.page}>
      <header className={styles.bar}>
        <CalendarPageTitle page={page} />
        <CalendarPager
          previousTooltip="上一页"
          nextTooltip="下一页"
          onPrevious={() => page.months.showPrevious()}
          onToday={() => page.returnToday()}
          onNext={() => page.months.showNext()}
        />
      </header>
      <div className={styles.view}>
        <MonthView months={page.months} selection={page.selection} />
      </div>
    </section>
  );
}

function CalendarPageTitle({ page }: { readonly page: CalendarPageState }) {
  const { month } = page.months;
  const shown = useSyncExternalStore(
    changed => month.listen(changed),
    () => month.value,
  );
  return (
    <h1 className={styles.title} aria-live="polite">
      <span className={styles.year}>{shown.year}年</span>
      {shown.month}月
    </h1>
  );
}
