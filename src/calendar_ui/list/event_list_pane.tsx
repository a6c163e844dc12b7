import type { MonthController } from '../../month_grid/months/month_controller.ts';
import type { CalendarViewProps } from '../page/registered_view.tsx';
import { WeekStrip } from '../time_grid/week_strip.tsx';
import styles from './event_list_pane.module.css';
import { EventListView } from './event_list_view.tsx';

/** The list below the week of its day. */
export function EventListPane(props: CalendarViewProps<MonthController>) {
  const { control, selection, filter, embedded } = props;
  return (
    <div className={styles.pane}>
      <WeekStrip selection={selection} dayCount={1} control={control} />
      <div className={styles.list}>
        <EventListView {...{ control, selection, filter, embedded }} />
      </div>
    </div>
  );
}
