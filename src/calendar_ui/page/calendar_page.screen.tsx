/*
 * Shows the calendar page in the gallery: with its own views, with six views to switch between,
 * and embedded among sample events. Of the six, only the month is the real view. The others come
 * from `sampleView` and print nothing but the selected day, which is enough to see the page switch
 * views and step back and forth. Control and view meet in the shared selection: the control moves
 * its day, and `SampleView` draws it again.
 */
import CalendarTodayOutlined from '@mui/icons-material/CalendarTodayOutlined';
import CalendarViewDayOutlined from '@mui/icons-material/CalendarViewDayOutlined';
import CalendarViewWeekOutlined from '@mui/icons-material/CalendarViewWeekOutlined';
import FormatListBulletedRounded from '@mui/icons-material/FormatListBulletedRounded';
import type { CalendarView } from '../../app_state/enumerations.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { SampleCalendar } from '../../month_grid/grid/samples/sample_calendar.tsx';
import { longEvents, ordinaryEvents, sampleColors } from '../../month_grid/grid/samples/sample_events.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import type { SegmentIcon } from '../../ui_common/segments/segment.tsx';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import { CalendarPage } from './calendar_page.tsx';
import { monthView } from './month_view_host.tsx';
import { type CalendarViewProps, type RegisteredView, registerView } from './registered_view.tsx';

export const screen: RegisteredScreen = {
  title: '日历页面',
  views: {
    日历: () => (
      <main style={{ height: '100dvh' }}>
        <CalendarPage />
      </main>
    ),
    六种视图: () => (
      <main style={{ height: '100dvh' }}>
        <CalendarPage views={sampleViews} initialView="month" />
      </main>
    ),
    嵌入: () => <Embedded />,
  },
};

/** A view that stands for one with so many days. */
function sampleView(id: CalendarView, label: string, icon: SegmentIcon, dayCount: number): RegisteredView {
  return registerView({
    ...{ id, label, icon },
    createControl(_, selection) {
      // Moves the selected day itself, as these views keep no place of their own. With `days3`,
      // going on from 21 October selects 24 October. With no day selected, it stays that way.
      const move = (days: number) => {
        selection.day = selection.day?.addDays(days) ?? null;
      };
      // `showDate` can stay empty because `SampleView` reads the day straight from the selection.
      return { showPrevious: () => move(-dayCount), showNext: () => move(dayCount), showDate() {} };
    },
    View: SampleView,
  });
}

function SampleView({ selection }: CalendarViewProps) {
  return (
    <p style={{ textAlign: 'center' }}>{useNotifier(selection, () => selection.day)?.formatDateKey()}</p>
  );
}

/**
 * The order matters to `Embedded`, which leaves out the first view, the single day. A year is a
 * plain step of 365 days, so passing a 29 February lands one date earlier.
 */
const sampleViews = [
  sampleView('day', '日', CalendarViewDayOutlined, 1),
  sampleView('days3', '3日', CalendarViewWeekOutlined, 3),
  sampleView('week', '周', CalendarViewWeekOutlined, 7),
  monthView,
  sampleView('year', '年', CalendarTodayOutlined, 365),
  sampleView('list', '日程', FormatListBulletedRounded, 7),
];

function Embedded() {
  return (
    <SampleCalendar
      today={DateTime.wall(2025, 10, 21)}
      events={[...ordinaryEvents, ...longEvents]}
      colors={sampleColors}
    >
      <main style={{ height: 'min(100dvh, 700px)' }}>
        <CalendarPage embedded views={sampleViews.slice(1)} initialView="month" minMonthHeight={700} />
      </main>
    </SampleCalendar>
  );
}
