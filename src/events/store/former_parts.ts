import type { RecordChange } from '../../app_state/effects.ts';
import { CalendarEvent } from '../model/calendar_event.ts';
import { dayThere, laterPart, usualDay } from '../series/over_theirs.ts';
import { familyOf } from '../series/series_family.ts';

/**
 * What new events were until now, as days or later parts of a series that was changed together with them. `knownOf` tells
 * what its server has of a series that waits itself.
 */
export function formerParts(
  changes: readonly RecordChange[],
  knownOf: (id: string) => CalendarEvent | null,
): ReadonlyMap<string, CalendarEvent> {
  const parts = new Map<string, CalendarEvent>();
  for (const { operation, record } of changes) {
    if (operation !== 'create' || !(record instanceof CalendarEvent)) continue;
    for (const { previous: series, record: left } of changes) {
      if (!(series instanceof CalendarEvent && left instanceof CalendarEvent) || series.id === record.id)
        continue;
      const isOrigin = series.recurrence && familyOf(series.id) === familyOf(record.id);
      if (!isOrigin || series.categoryId !== record.categoryId) continue;
      const date = record.recurrenceIdDate ?? left.recurrence?.until?.addDays(1);
      const known = knownOf(series.id) ?? series;
      const day = date && (known === series ? date : dayThere(known, series, date));
      if (day)
        parts.set(record.id, record.recurrenceId === '' ? laterPart(known, day) : usualDay(known, day));
    }
  }
  return parts;
}
