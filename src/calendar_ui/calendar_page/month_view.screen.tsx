import { DateTime } from '../../base/time/date_time.ts';
import { SampleCalendar } from '../../month_grid/grid/samples/sample_calendar.tsx';
import { longEvents, ordinaryEvents, sampleColors } from '../../month_grid/grid/samples/sample_events.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { CalendarPage } from './calendar_page.tsx';

export const screen: RegisteredScreen = {
  title: '月视图',
  views: {
    一个月: () => <SamplePage today={DateTime.wall(2025, 10, 21)} />,
    六周的月: () => <SamplePage today={DateTime.wall(2026, 3, 12)} />,
    月末: () => <SamplePage today={DateTime.wall(2025, 10, 31)} />,
  },
};

function SamplePage({ today }: { readonly today: DateTime }) {
  return (
    <SampleCalendar today={today} events={[...ordinaryEvents, ...longEvents]} colors={sampleColors}>
      <div style={{ height: '100dvh' }}>
        <CalendarPage />
      </div>
    </SampleCalendar>
  );
}
