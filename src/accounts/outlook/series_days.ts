import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventPath } from './fetch_outlook_changes.ts';
import type { Graph } from './graph.ts';
import { originalDate } from './graph_event.ts';

/** What Outlook has on a day of a series. */
export type SeriesDay =
  { readonly state: 'usual' | 'changed'; readonly id: string } | { readonly state: 'cancelled' };

interface AskedDays {
  readonly series: CalendarEvent;
  /** The series as Outlook has it, with those that were changed or cancelled alone. */
  readonly there: JsonObject;
  readonly dates: readonly DateTime[];
}

/** So many days around a date are asked for: where clocks differ, occurrences lie some hours beside it. */
const marginDays = 2;

/**
 * What Outlook has on some days of a series, by their dates ("2026-01-31"). Those on which the series does not take
 * place are missing.
 */
export async function findSeriesDays(
  graph: Graph,
  /** The path of the calendar. */
  path: string,
  { series, there, dates }: AskedDays,
): Promise<ReadonlyMap<string, SeriesDay>> {
  const days = new Map<string, SeriesDay>();
  const address = eventPath(path, series.remoteId);
  const asked = new Set(dates.map(date => date.formatDateKey()));
  const note = (item: JsonObject, day: (id: string) => SeriesDay) => {
    const date = originalDate(item, series)?.formatDateKey() ?? '';
    if (asked.has(date) && !days.has(date)) days.set(date, day(textForm(item.id) ?? ''));
  };
  for (const occurrenceId of readList(there.cancelledOccurrences) ?? []) {
    note({ occurrenceId }, () => ({ state: 'cancelled' }));
  }
  for (const day of (readList(there.exceptionOccurrences) ?? []).filter(isJsonObject)) {
    note(day, id => ({ state: 'changed', id }));
  }
  const usual = dates.filter(date => !days.has(date.formatDateKey())).sort((a, b) => a.compareTo(b));
  const [first, last] = [usual[0], usual.at(-1)];
  if (!first || !last) return days;
  const query = {
    startDateTime: first.date.addDays(-marginDays).toIso(),
    endDateTime: last.date.addDays(marginDays + 1).toIso(),
    $select: 'id,type,occurrenceId,originalStart',
  };
  const items = await graph.list({ path: `${address}/instances`, query });
  for (const item of items) note(item, id => ({ state: 'usual', id }));
  return days;
}
