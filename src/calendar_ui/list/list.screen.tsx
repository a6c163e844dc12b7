/*
 * Shows the event list pane in the gallery, once with sample events and once with none. Both views
 * go through `Sample`, which gives one fixed day to the calendar around the pane, the month
 * controller and the selection, so these three agree whatever the real date is.
 */
import { useState } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { SampleCalendar } from '../../month_grid/grid/samples/sample_calendar.tsx';
import { longEvents, ordinaryEvents, sampleColors } from '../../month_grid/grid/samples/sample_events.ts';
import { MonthController } from '../../month_grid/months/month_controller.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { EventListPane } from './event_list_pane.tsx';

export const screen: RegisteredScreen = {
  title: '日程列表',
  views: {
    日程: () => <Sample events={[...ordinaryEvents, ...longEvents]} />,
    暂无日程: () => <Sample events={[]} />,
  },
};

const today = DateTime.wall(2025, 10, 15);

function Sample({ events }: { readonly events: readonly CalendarEvent[] }) {
  // Built in a state initializer, so that a later render keeps this controller and its place
  // instead of starting again from `today`.
  const [control] = useState(() => new MonthController(today));
  const [selection] = useState(() => new DaySelection(today));
  return (
    <SampleCalendar today={today} events={events} colors={sampleColors}>
      <main style={{ height: '100dvh' }}>
        <EventListPane
          {...{ control, selection }}
          filter={{ showHidden: true }}
          actions={{}}
          selectView={() => {}}
          embedded
          minMonthHeight={0}
        />
      </main>
    </SampleCalendar>
  );
}
