import type { CalendarEvent } from '../model/calendar_event.ts';
import {
  detachedExceptionsOf,
  type EventSeriesContext,
  seriesLink,
  seriesUidOf,
  uidOf,
} from '../series/detached_exceptions.ts';
import { withoutEmptySeries } from '../series/event_series.ts';
import { sameDayIn } from '../series/reschedule_series.ts';
import { familyOf } from '../series/series_family.ts';
import type { SeriesWrites } from '../series/series_item.ts';
import { asOrdinaryDay } from '../special_days/as_ordinary_day.ts';
import { occurrenceWithId } from '../store/find_event.ts';
import { type ItemVersions, mergeItem } from './merge_item.ts';
import { changedItems, goesOn, haveLostAllDays, mergeParts, partWith } from './merge_parts.ts';
import type { MetSeries } from './met_series.ts';

/** What a changed day would be if nobody had changed it. Null for other events. */
export function unchangedDayOf(events: readonly CalendarEvent[], event: CalendarEvent): CalendarEvent | null {
  const uid = seriesUidOf(event);
  const series =
    uid !== event.icsUid && events.find(({ icsUid, recurrence }) => icsUid === uid && recurrence);
  return series ? dayIn(series, event) : null;
}

/**
 * What a changed day was when it left its series: two devices have begun with that. The series may have moved since, and only
 * an earlier version or another part of it tells the hour that it had. Null for other events.
 */
export function formerDay(events: readonly CalendarEvent[], event: CalendarEvent): CalendarEvent | null {
  const day = unchangedDayOf(events, event);
  const name = familyOf(event.id);
  const family = day ? events.filter(({ id, recurrence }) => recurrence && familyOf(id) === name) : [];
  const days = family.map(series => dayIn(series, event));
  return days.find(one => one && event.start?.equals(one.start)) ?? day;
}

function dayIn(series: CalendarEvent, { recurrenceIdDate: date }: CalendarEvent): CalendarEvent | null {
  const times = date && occurrenceWithId(series, series.occurrenceKey(date));
  if (!times) return null;
  const day = series.copyWith({ ...times, exDates: null });
  return asOrdinaryDay(day, day);
}

/**
 * What to write once a series was merged that both sides had changed: what has left it takes over what the other side did
 * to the same days, and days that were changed alone belong to the series in which they lie now.
 */
export function mergeEventSeries(
  context: EventSeriesContext,
  versions: ItemVersions<CalendarEvent>,
  met: MetSeries<CalendarEvent>,
): SeriesWrites<CalendarEvent> {
  const { mine, theirs, previous } = versions;
  const nothing = { added: [], updated: [], removed: [] };
  const stored = context.events.find(({ id }) => id === previous.id);
  const deletedBy = met.sideWithout(versions);
  // A series may also have gone with its last day, before all had come that has left it.
  const isGone = deletedBy !== null || !stored;
  const series = isGone ? (deletedBy === 'mine' ? theirs : mine) : stored;
  if (!series.recurrence) return nothing;
  const { linkedIds } = met;
  const merged = mergeParts(context, versions, { stored: context.events, met }, part => {
    const item = mergeItem(context.expander, part);
    // The days of a series know it by its uid.
    return item.copyWith({ icsUid: context.events.find(({ id }) => id === item.id)?.icsUid });
  });
  if (deletedBy && !goesOn(deletedBy, merged)) return nothing;
  const { parts, doubled } = merged;
  const kept = [...(isGone ? [] : [series]), ...parts.map(({ item }) => item)];
  const updated = new Map(kept.map(event => [event.id, event]));
  for (const { event, date } of detachedExceptionsOf(series, context)) {
    const side = met.sideOf(event, versions);
    // Whoever has moved or cut the series did the same with the days that were known there.
    if (linkedIds.has(event.id) || !side) continue;
    const day = isGone ? null : sameDayIn(context.expander, series, versions[side], date);
    const home = day ? { item: series, date: day } : partWith(context, previous, parts, date);
    if (!home) continue;
    linkedIds.add(event.id);
    const { id } = home.item;
    const uid = uidOf(home.item);
    updated.set(id, home.item.copyWith({ icsUid: uid }));
    updated.set(event.id, event.copyWith(seriesLink(uid, home.date)));
  }
  const removed = isGone && stored ? [...doubled, stored] : doubled;
  const all = { added: [], updated: [...updated.values()], removed };
  const isEmpty = !isGone && haveLostAllDays(context, versions, series);
  const writes = isEmpty ? withoutEmptySeries(context, all) : all;
  return { ...writes, updated: changedItems(writes.updated, context.events) };
}
