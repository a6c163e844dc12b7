import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { occurrenceAfter } from '../../events/range/occurrences.ts';
import { ownUidOf, replacedDate, seriesUidOf } from '../../events/series/detached_exceptions.ts';
import { exDatesWith } from '../../events/series/exclusion_dates.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';

/**
 * The events of a file, with a day of its own for each that was changed alone here. Of such a day the file only says
 * what it says of the series, as the day was not changed there, or is so no more.
 */
export function withDaysLikeSeries(
  file: readonly CalendarEvent[],
  stored: readonly CalendarEvent[],
  expander: RecurrenceExpander,
): readonly CalendarEvent[] {
  const named = new Set(file.map(ownUidOf));
  const unnamed = new Map<string, CalendarEvent[]>();
  for (const event of stored) {
    const uid = ownUidOf(event);
    if (event.fileMark === '' || !event.recurrenceIdDate || named.has(uid)) continue;
    // The same day may lie in two calendars.
    named.add(uid);
    const series = seriesUidOf(event);
    unnamed.set(series, [...(unnamed.get(series) ?? []), event]);
  }
  return file.flatMap(series => {
    const changedDays = series.recurrence ? unnamed.get(series.icsUid) : undefined;
    const days = (changedDays ?? []).flatMap(changed => {
      const date = replacedDate(changed, series);
      const [start] = date ? daysOfSeries(expander, series, date, date) : [];
      const { recurrenceId, recurrenceIdDate } = changed;
      return start
        ? { start, day: dayOfSeries(series, start).copyWith({ recurrenceId, recurrenceIdDate }) }
        : [];
    });
    if (days.length === 0) return series;
    const exDates = exDatesWith(series, ...days.map(({ start }) => start));
    return [series.copyWith({ exDates }), ...days.map(({ day }) => day)];
  });
}

/** A day of a series as an event of its own. */
export function dayOfSeries(series: CalendarEvent, day: DateTime): CalendarEvent {
  const occurrence = occurrenceAfter(series, series.start ? day.daysSince(series.start) : 0);
  return series.copyWith({ ...occurrence, id: '', exDates: null });
}
