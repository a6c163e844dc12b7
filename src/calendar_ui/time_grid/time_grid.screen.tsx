/*
 * Shows the time grid in the gallery, with sample events around a fixed today, Wednesday 15
 * October 2025. Each view draws a Sample, which makes its own control and selection and puts an
 * embedded grid into a sample calendar. The crowded days come from one function, so that
 * overlapping items can be seen at several densities.
 */
import { useState } from 'react';
import { DateTime } from '../../base/time/date_time.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { DaySelection } from '../../month_grid/grid/day_selection.ts';
import { SampleCalendar } from '../../month_grid/grid/samples/sample_calendar.tsx';
import {
  eventsOnEachDay,
  ordinaryEvents,
  sampleColors,
} from '../../month_grid/grid/samples/sample_events.ts';
import { sampleMarks } from '../../month_grid/grid/samples/sample_marks.ts';
import type { RegisteredScreen } from '../../ui_common/gallery/registered_screen.ts';
import { TimeGridControl } from './time_grid_control.ts';
import { TimeGridView } from './time_grid_view.tsx';

/**
 * The views are functions because besideEachOther is declared further down: read while this object
 * is made, it would not be initialised yet.
 */
export const screen: RegisteredScreen = {
  title: '周、三日与日视图',
  views: {
    周: () => <Sample dayCount={7} events={[...ordinaryEvents, ...besideEachOther]} />,
    三日: () => <Sample dayCount={3} events={[...ordinaryEvents, ...besideEachOther]} />,
    日: () => <Sample dayCount={1} events={ordinaryEvents} />,
    很多日程: () => <Sample dayCount={7} events={eventsOnEachDay(30)} />,
  },
};

const today = DateTime.wall(2025, 10, 15);

/**
 * Crowded days: on Monday two items at a time, on Tuesday five, on Thursday twelve; on Friday one quarter of an hour
 * after the other.
 */
const besideEachOther = [
  ...crowd(13, { count: 2, every: 10, minutes: 90 }),
  ...crowd(14, { count: 5, every: 10, minutes: 90 }),
  ...crowd(16, { count: 12, every: 5, minutes: 90 }),
  ...crowd(17, { count: 8, every: 15, minutes: 15 }),
];

function crowd(
  day: number,
  of: { readonly count: number; readonly every: number; readonly minutes: number },
) {
  const calendars = ['work', 'family', 'personal', 'travel', 'health'];
  return Array.from({ length: of.count }, (_, index) => {
    // Minutes run past 59 and have to carry into the next hour: the last of eight items, 15
    // minutes apart, starts 105 minutes after twelve, at 13:45.
    const start = DateTime.wall(2025, 10, day, 12, index * of.every);
    const title = ordinaryEvents[index]?.title ?? '';
    const end = start.with({ minute: start.minute + of.minutes });
    return new CalendarEvent({ title, start, end, categoryId: calendars[index % calendars.length] ?? '' });
  });
}

interface SampleProps {
  readonly dayCount: number;
  readonly events: readonly CalendarEvent[];
}

function Sample({ dayCount, events }: SampleProps) {
  // Made once and kept across renders: a new control brings a pending move to its date, and a new
  // selection is back at today.
  const [control] = useState(() => new TimeGridControl(today, dayCount));
  const [selection] = useState(() => new DaySelection(today));
  return (
    <SampleCalendar today={today} events={events} colors={sampleColors} marks={sampleMarks}>
      <main style={{ height: '100dvh' }}>
        <TimeGridView {...{ control, selection }} embedded filter={allCalendars} actions={onlyToRead} />
      </main>
    </SampleCalendar>
  );
}

const allCalendars = { showHidden: true };
const onlyToRead = {};
