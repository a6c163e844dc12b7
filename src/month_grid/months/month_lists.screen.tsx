/*
 * Registers two gallery views of the menu bar's month list, which differ only in whether weeks run
 * on from month to month. Both render the same helper, which puts the list on a fixed day with
 * sample events, so that a view looks the same whenever it is opened.
 */
import { useState } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { DaySelection } from '../grid/day_selection.ts';
import { SampleCalendar } from '../grid/samples/sample_calendar.tsx';
import { ordinaryEvents, sampleColors } from '../grid/samples/sample_events.ts';
import { MenuBarMonthList } from './menu_bar_month_list.tsx';
import { MonthController } from './month_controller.ts';

export const screen: RegisteredScreen = {
  title: '月份列表',
  views: {
    相连的月份: () => <SampleList continuousWeeks />,
    各自的月份: () => <SampleList continuousWeeks={false} />,
  },
};

function SampleList({ continuousWeeks }: { readonly continuousWeeks: boolean }) {
  const today = DateTime.wall(2025, 10, 21);
  // Made once and kept over later renders: a new controller or selection would lose the place and
  // the chosen day.
  const [months] = useState(() => new MonthController(today));
  const [selection] = useState(() => new DaySelection(today));
  return (
    <SampleCalendar today={today} events={ordinaryEvents} colors={sampleColors}>
      <main style={{ width: 360, height: 480 }}>
        <MenuBarMonthList {...{ months, selection, continuousWeeks }} weekStart={1} options={small} />
      </main>
    </SampleCalendar>
  );
}

const small = { showsDots: true, showsHeader: false, showsWeekNumbers: false } as const;
