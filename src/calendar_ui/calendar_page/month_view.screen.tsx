/*
 * Registers sample views of the month calendar for the gallery, each with a fixed today so that it
 * looks the same on any day. Some show the whole calendar page, others a small list of months with
 * or without continuous weeks.
 */
import { useState } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { SampleCalendar } from '../../month_grid/grid/samples/sample_calendar.tsx';
import { longEvents, ordinaryEvents, sampleColors } from '../../month_grid/grid/samples/sample_events.ts';
import { MenuBarMonthList } from '../../month_grid/months/menu_bar_month_list.tsx';
import { MonthController } from '../../month_grid/months/month_controller.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { CalendarPage } from './calendar_page.tsx';

export const screen: RegisteredScreen = {
  title: '月视图',
  views: {
    一个月: () => <SamplePage today={DateTime.wall(2025, 10, 21)} />,
    // 1 March 2026 is a Sunday. With weeks from Monday, six cells precede it, and 6 + 31 = 37
    // cells need six rows.
    六周的月: () => <SamplePage today={DateTime.wall(2026, 3, 12)} />,
    // Today is the last day of its month.
    月末: () => <SamplePage today={DateTime.wall(2025, 10, 31)} />,
    相连的月份: () => <SampleList continuousWeeks />,
    各自的月份: () => <SampleList continuousWeeks={false} />,
  },
};

function SamplePage({ today }: { readonly today: DateTime }) {
  return (
    <SampleCalendar today={today} events={[...ordinaryEvents, ...longEvents]} colors={sampleColors}>
      <main style={{ height: '100dvh' }}>
        <CalendarPage />
      </main>
    </SampleCalendar>
  );
}

function SampleList({ continuousWeeks }: { readonly continuousWeeks: boolean }) {
  const today = DateTime.wall(2025, 10, 21);
  // The initializer runs once, so scrolling and selection survive a new render.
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

/**
 * Kept outside the component so that its identity never changes between renders.
 */
const small = { showsDots: true, showsHeader: false, showsWeekNumbers: false } as const;
