import { useMemo, useState, useSyncExternalStore } from 'react';
import type { SettingValues } from '../../app_state/settings/settings_table.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { monthDayText } from '../../calendar_core/days/date_texts.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { useNotifier } from '../../ui_common/state/use_notifier.tsx';
import type { DayMarkSource } from '../cell/day_marks.ts';
import { firstOfMonthSince1900, monthIndexSince1900 } from '../month_geometry.ts';
import { DaySelection } from './day_selection.ts';
import { MonthPage } from './month_page.tsx';
import type { MonthPageActions, MonthPageOptions } from './month_page_options.ts';
import { SampleCalendar } from './samples/sample_calendar.tsx';
import { eventsOnEachDay, longEvents, ordinaryEvents, sampleColors } from './samples/sample_events.ts';
import { sampleMarks } from './samples/sample_marks.ts';

const october = DateTime.wall(2025, 10);
const march = DateTime.wall(2026, 3);

const monthChips: MonthPageOptions = { showsMonthChips: true };

export const screen: RegisteredScreen = {
  title: '一个月',
  views: {
    平常: () => <SampleMonth month={october} events={ordinaryEvents} />,
    空白: () => <SampleMonth month={october} />,
    六周与长日程: () => <SampleMonth month={march} events={longEvents} />,
    一天十二项: () => <SampleMonth month={october} events={eventsOnEachDay(2)} />,
    每天五项: () => <SampleMonth month={october} events={eventsOnEachDay(5)} />,
    每天五十项: () => <SampleMonth month={october} events={eventsOnEachDay(50)} />,
    圆点: () => (
      <SampleMonth
        month={october}
        events={ordinaryEvents}
        mostHeight={360}
        settings={{ enableMultiEventDots: true, daySelectionShape: 'roundedRect' }}
      />
    ),
    相邻月份: () => (
      <SampleMonth
        month={october}
        events={ordinaryEvents}
        options={monthChips}
        settings={{ showOtherMonthDates: true, showTableBorder: false, showWeeks: false }}
      />
    ),
    班次天气与车票: () => <SampleMonth month={october} events={ordinaryEvents} marks={sampleMarks} />,
  },
};

interface SampleMonthProps {
  readonly month: DateTime;
  readonly events?: readonly CalendarEvent[];
  readonly options?: MonthPageOptions;
  readonly settings?: Partial<SettingValues>;
  readonly marks?: DayMarkSource;
  readonly mostHeight?: number;
}

const noEvents: readonly CalendarEvent[] = [];

function SampleMonth({
  month,
  events = noEvents,
  options,
  mostHeight = 2000,
  ...calendar
}: SampleMonthProps) {
  const [selection] = useState(() => new DaySelection(month.with({ day: 18 })));
  const day = useNotifier(selection, () => selection.day);
  const shownMonth = useMemo(() => firstOfMonthSince1900(monthIndexSince1900(day ?? month)), [day, month]);
  const [lastAction, setLastAction] = useState('');
  const actions = useMemo<MonthPageActions>(() => {
    const tell = (what: string) => (day: DateTime) => setLastAction(`${what} ${monthDayText(day)}`);
    return { onDayPressed: tell('按'), onDayDoublePressed: tell('双击'), onDayMenu: tell('菜单') };
  }, []);
  const width = useSyncExternalStore(listenToSize, () => window.innerWidth);
  const height = useSyncExternalStore(listenToSize, () => Math.min(window.innerHeight, mostHeight));
  return (
    <SampleCalendar today={month.with({ day: 15 })} events={events} colors={sampleColors} {...calendar}>
      <main>
        <MonthPage month={shownMonth} {...{ width, height, selection, options, actions }} />
        <output style={{ position: 'absolute', top: 12, left: 12 }}>{lastAction}</output>
      </main>
    </SampleCalendar>
  );
}

function listenToSize(changed: () => void): () => void {
  window.addEventListener('resize', changed);
  return () => window.removeEventListener('resize', changed);
}
