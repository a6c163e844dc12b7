import type { CalendarView } from '../../app_state/enumerations.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { firstDayOfWeek } from '../../calendar_core/days/weeks.ts';

/** The days that a view shows around a date, where they are less than a month. */
export function shownDays(view: CalendarView, date: DateTime, weekStart: number): readonly DateTime[] {
  const daysFrom = (first: DateTime, count: number) =>
    Array.from({ length: count }, (_, at) => first.addDays(at));
  switch (view) {
    case 'day':
    case 'list':
      return [date];
    case 'days3':
      return daysFrom(date, 3);
    case 'week':
      return daysFrom(firstDayOfWeek(date, weekStart), 7);
    case 'month':
    case 'year':
      return [];
  }
}
