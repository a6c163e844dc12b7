/*
 * Puts the year view into the gallery in two variants, with event marks and with lunar days. Both
 * run on sample events and a fixed today, with a controller and a selection of their own.
 */
import { useState } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { SampleCalendar } from '../../month_grid/grid/samples/sample_calendar.tsx';
import { longEvents, ordinaryEvents } from '../../month_grid/grid/samples/sample_events.ts';
import { MonthController } from '../../month_grid/months/month_controller.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { YearView } from './year_view.tsx';

export const screen: RegisteredScreen = {
  title: '年视图',
  views: {
    年: () => <Sample />,
    农历: () => <Sample showsLunarDays />,
  },
};

/**
 * A fixed date gives the same picture whenever the screen is opened.
 */
const today = DateTime.wall(2025, 10, 21);
const events = [...ordinaryEvents, ...longEvents];

function Sample({ showsLunarDays = false }: { readonly showsLunarDays?: boolean }) {
  // Made once in the state initializer: a new controller at each render would lose the year
  // reached by scrolling.
  const [control] = useState(() => new MonthController(today));
  const [selection] = useState(() => new DaySelection(today));
  return (
    <SampleCalendar today={today} events={events} settings={{ yearViewShowLunar: showsLunarDays }}>
      <main style={{ height: '100dvh' }}>
        <YearView
          {...{ control, selection }}
          filter={{}}
          actions={{}}
          selectView={() => {}}
          embedded
          minMonthHeight={0}
        />
      </main>
    </SampleCalendar>
  );
}
