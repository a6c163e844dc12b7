import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { replacedDate, seriesLink, seriesUidOf, uidOf } from '../series/detached_exceptions.ts';
import { exDatesWith } from '../series/exclusion_dates.ts';
import { moveBetween } from '../series/reschedule_series.ts';
import { daysOfSeries } from '../series/series_days.ts';
import { familyOf } from '../series/series_family.ts';
import type { EventEdit } from '../store/event_edit.ts';
import { formerDay } from './merge_event.ts';
import { mergeItem } from './merge_item.ts';
import { cutDayOf } from './merge_parts.ts';

/**
 * Two devices may have changed the same day of a series alone, each without knowing whether the cloud had its own. Of the
 * two events the first one stays, with what was changed in the other. All devices come to the same. `former`: series as both
 * have known them before they changed them.
 */
export function joinDoubledDays(
  edit: EventEdit,
  expander: RecurrenceExpander,
  events: readonly CalendarEvent[],
  former: readonly CalendarEvent[],
): void {
  for (const family of familiesIn(events)) {
    const joined = new SeriesFamily(expander, family);
    joined.joinDays(former);
    for (const event of family) {
      const now = joined.events.get(event.id);
      if (!now) edit.deleteEvent(event.id);
      else if (now !== event) edit.saveEvent(event.id, () => now);
    }
  }
}

/** Series with what was cut off them, and with their changed days. */
function familiesIn(events: readonly CalendarEvent[]): readonly (readonly CalendarEvent[])[] {
  const families = new Map<string, CalendarEvent[]>();
  const names = new Map<string, string>();
  for (const series of events.filter(isSeries)) {
    const name = familyOf(series.id);
    names.set(uidOf(series), name);
    families.set(name, [...(families.get(name) ?? []), series]);
  }
  for (const day of events.filter(event => !isSeries(event))) {
    const uid = seriesUidOf(day);
    const name = names.get(uid) ?? familyOf(uid);
    if (uid !== day.icsUid) families.get(name)?.push(day);
  }
  return [...families.values()].filter(family => family.length > 1);
}

interface Place {
  readonly series: CalendarEvent;
  readonly date: DateTime;
}

class SeriesFamily {
  readonly events: Map<string, CalendarEvent>;
  /** The events that the cloud has, in the order in which it got them. */
  private readonly sent: readonly CalendarEvent[];

  constructor(
    private readonly expander: RecurrenceExpander,
    events: readonly CalendarEvent[],
  ) {
    this.events = new Map(events.map(event => [event.id, event]));
    this.sent = events
      .filter(({ remoteId }) => remoteId !== '')
      .toSorted((one, other) => Number(one.remoteId) - Number(other.remoteId));
  }

  joinDays(former: readonly CalendarEvent[]): void {
    const known = new Map<string, CalendarEvent>();
    for (const event of this.sent) {
      if (isSeries(event)) continue;
      const day = this.withSeries(event);
      const name = `${day.categoryId} ${day.icsUid}`;
      const first = known.get(name);
      const previous = first && formerDay([...this.series, ...former], day);
      if (previous) {
        const { id, remoteId } = first;
        const joined = mergeItem(this.expander, { mine: day, theirs: first, previous });
        known.set(name, this.put(joined.copyWith({ id, remoteId })));
        this.events.delete(day.id);
      } else known.set(name, this.put(day));
    }
  }

  private get series(): readonly CalendarEvent[] {
    return [...this.events.values()].filter(isSeries);
  }

  /** A changed day belongs to the series that has its day by now, which then leaves that out. */
  private withSeries(event: CalendarEvent): CalendarEvent {
    const uid = seriesUidOf(event);
    // A copy in another calendar keeps to its own days.
    const near = this.series.filter(({ categoryId }) => categoryId === event.categoryId);
    const source = near.find(({ icsUid }) => icsUid === uid) ?? null;
    const date = replacedDate(event, source ?? event.copyWith({ icsUid: uid }));
    const place = date && this.placeOf(date, source, near);
    if (!place) return event;
    const { series } = place;
    const icsUid = uidOf(series);
    // Where its own series has the day again, somebody has taken the change back, and its deletion is on the way.
    if (icsUid === uid) return event;
    const exDates = exDatesWith(series, place.date);
    const isKnown = icsUid === series.icsUid && exDates.length === series.exDates?.length;
    if (!isKnown) this.put(series.copyWith({ icsUid, exDates }));
    return event.copyWith(seriesLink(icsUid, place.date));
  }

  /** Which of these has a day of a series that may have been cut or joined since, and on which date. */
  private placeOf(
    date: DateTime,
    source: CalendarEvent | null,
    near: readonly CalendarEvent[],
  ): Place | null {
    if (source && this.covers(source, date)) return { series: source, date };
    const places = near.flatMap(series => {
      const from = cutDayOf(series, this.series) ?? series.start;
      if (!source || !from) return { series, date };
      const { days, isTogether } = moveBetween(source.copyWith({ start: from }), series);
      return isTogether ? { series, date: date.addDays(days - this.movedBy(source)) } : [];
    });
    return places.findLast(place => this.covers(place.series, place.date)) ?? null;
  }

  /** By how many days a series was moved when it was cut off. */
  private movedBy(series: CalendarEvent): number {
    const day = cutDayOf(series, this.series);
    return (day && series.start?.daysSince(day)) ?? 0;
  }

  /** Whether a series has this day, or leaves it out. */
  private covers(series: CalendarEvent, day: DateTime): boolean {
    return daysOfSeries(this.expander, series.copyWith({ exDates: null }), day, day).length > 0;
  }

  private put(event: CalendarEvent): CalendarEvent {
    this.events.set(event.id, event);
    return event;
  }
}

function isSeries({ recurrence }: CalendarEvent): boolean {
  return recurrence !== null;
}
