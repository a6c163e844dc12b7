import type { RecurrenceExpander } from '../../../calendar_core/recurrence/recurrence_expander.ts';
import { returnsOnLunarDay } from '../../../calendar_core/recurrence/rule_pattern.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { occurrencesOf } from '../../../events/range/occurrences.ts';
import { asOrdinaryDay } from '../../../events/special_days/as_ordinary_day.ts';
import type { DaySpan } from '../../../storage/day_changes.ts';

/**
 * What returns by the lunar calendar as single events on these days: other programs know no rule for it, and would repeat
 * it on the wrong days.
 */
export function withLunarDays(
  events: readonly CalendarEvent[],
  days: DaySpan,
  expander: RecurrenceExpander,
): readonly CalendarEvent[] {
  return events.flatMap(event =>
    event.recurrence && returnsOnLunarDay(event.recurrence, event.specialData)
      ? singleDaysOf(event, days, expander)
      : event,
  );
}

/** The occurrences of a series as events without one, each with the title that is shown. Some may lie just outside. */
export function singleDaysOf(
  series: CalendarEvent,
  days: DaySpan,
  expander: RecurrenceExpander,
): readonly CalendarEvent[] {
  return occurrencesOf(series, days, expander).map(occurrence => {
    const day = series.copyWith({ ...occurrence, exDates: null, icsUid: '' });
    return asOrdinaryDay(day, day);
  });
}
