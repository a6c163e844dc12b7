import type { DateTime } from '../../../base/time/date_time.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { ownUidOf, replacedDate, seriesUidOf } from '../../../events/series/detached_exceptions.ts';
import { exclusionDateFor } from '../../../events/series/exclusion_dates.ts';

/** An event as other programs know it. */
export interface FileEvent {
  readonly event: CalendarEvent;
  readonly uid: string;
  /** The starts of the occurrences that do not take place. */
  readonly exDates: readonly DateTime[];
  /** For a day that was changed alone: the occurrence for which it stands. */
  readonly replaces: { readonly series: CalendarEvent; readonly start: DateTime } | null;
}

export function fileEventOf(event: CalendarEvent): FileEvent {
  const exDates = event.exDates?.map(date => exclusionDateFor(event, date)) ?? [];
  return { event, uid: event.icsUid || event.id, exDates, replaces: null };
}

/**
 * The events of one file, with their uids. Changed days join their series, or have a uid of their own where it is not
 * among the events: by that of the series, another program could take them for all of it. Of others with the same uid
 * the later ones go by their id.
 */
export function fileEventsOf(events: readonly CalendarEvent[]): readonly FileEvent[] {
  const seriesByUid = new Map<string, CalendarEvent>();
  for (const event of events) {
    const { icsUid, recurrence } = event;
    if (recurrence && icsUid !== '' && !seriesByUid.has(icsUid)) seriesByUid.set(icsUid, event);
  }
  const taken = new Set(seriesByUid.keys());
  const take = (key: string) => {
    const isFree = !taken.has(key);
    taken.add(key);
    return isFree;
  };
  const dayKey = (uid: string, { epochDay }: DateTime) => `${uid} ${epochDay}`;
  const fileEvents = events.map((event): FileEvent => {
    const own = fileEventOf(event);
    const seriesUid = seriesUidOf(event);
    const series = seriesByUid.get(seriesUid);
    if (series === event) return own;
    const date = series && !event.recurrence ? replacedDate(event, series) : null;
    // A day that was added beside a usual one takes nothing away.
    const isReplaced = date !== null && series?.exDates?.some(one => one.isSameDay(date));
    if (series && date && isReplaced && take(dayKey(seriesUid, date))) {
      return { ...own, uid: seriesUid, replaces: { series, start: exclusionDateFor(series, date) } };
    }
    const uid = ownUidOf(event);
    return { ...own, uid: take(uid) ? uid : event.id };
  });
  // Days that were moved are not cancelled as well: many programs would leave them out.
  return fileEvents.map(({ exDates, ...fileEvent }) => ({
    ...fileEvent,
    exDates: exDates.filter(date => !taken.has(dayKey(fileEvent.uid, date))),
  }));
}
