import { useState } from 'react';
import { DaySelection } from '../../month_grid/grid/day_selection.ts';
import type { MonthController } from '../../month_grid/months/month_controller.ts';
import type { CalendarViewProps } from '../page/registered_view.tsx';
import { WeekStrip } from '../time_grid/week_strip.tsx';
import styles from './event_list_pane.module.css';
import { EventListView } from './event_list_view.tsx';

/** The list below the week of the day at its top. */
export function EventListPane(props: CalendarViewProps<MonthController>) {
  const { control, selection, filter, embedded } = props;
  const [place] = useState(() => new DaySelection(selection.day));
  return (
    <div className={styles.pane}>
      <WeekStrip {...{ selection, place, control }} dayCount={1} />
      <div className={styles.list}>
        <EventListView {...{ control, selection, place, filter, embedded }} />
      </div>
    </div>
  );
}
