import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { anniversaryMilestoneItems } from '../special_days/anniversary_milestone_items.ts';
import { withoutMilestone } from '../store/without_milestone.ts';
import type { CarriedDays } from './carried_days.ts';
import { changeOccurrence, type OccurrenceChange, scopeOf, seriesBefore } from './change_occurrence.ts';
import {
  detachedExceptionsOf,
  type EventSeriesContext,
  ensureSeriesUid,
  forgetsDays,
  isLinked,
  isOutside,
  localAccountOf,
  noLink,
  outsideLink,
  seriesLink,
} from './detached_exceptions.ts';
import { exclusionDateFor, exDatesWith, isUsedUp } from './exclusion_dates.ts';
import { type FollowingDay, followSeries } from './follow_series.ts';
import { idFromDay } from './series_family.ts';
import type { SeriesWrites } from './series_item.ts';
import { fromUtc, isInUtc } from './utc_dates.ts';

/** Ties to an outside calendar that a new event does not have. */
const newEvent = { ...noLink, etag: '', googleSyncedRecurrenceFingerprint: null };

/** What to write when the user edits or moves an event. */
export function changeEventOccurrence(
  context: EventSeriesContext,
  change: OccurrenceChange<CalendarEvent>,
): SeriesWrites<CalendarEvent> {
  const { series: old, date } = change;
  const changed = changeOccurrence(context, change);
  const { series } = changed;
  const seriesUid = ensureSeriesUid(old, context);
  const exceptions = detachedExceptionsOf(old, context);
  const isElsewhere = isOutside(old, context);
  switch (changed.scope) {
    case 'single': {
      const link = seriesUid === null ? noLink : seriesLink(seriesUid, exclusionDateFor(old, date));
      return withoutEmptySeries(context, {
        added: [changed.added.copyWith({ ...newEvent, ...(isElsewhere ? outsideLink(old, date) : link) })],
        updated: [series.copyWith({ icsUid: seriesUid ?? (isElsewhere ? old.icsUid || old.id : undefined) })],
        removed: [],
      });
    }
    case 'future': {
      const { added, carried } = changed;
      const isLinked = carried.size > 0 && localAccountOf(added.categoryId, context) !== null;
      const uid = isElsewhere ? partUid(old, date) : isLinked ? added.id : '';
      const next = added.copyWith({ ...newEvent, icsUid: uid });
      const all = exceptions.filter(exception => exception.date.daysSince(date) >= 0);
      const later = followSeries(all, old, next, carried);
      const milestones = milestonesAround(old, date);
      return withoutEmptySeries(context, {
        leftBehind: leftBehind(later),
        added: [milestones.earlier.reduce(withoutMilestone, next)],
        updated: [
          milestones.later.reduce(withoutMilestone, series),
          ...(isElsewhere
            ? outsideDaysAfterSplit(later, next, carried)
            : relinkExceptions(later, old, next, carried)),
        ],
        removed: [],
      });
    }
    case 'all': {
      // A changed day that gets a repeat is a series of its own. With the old uid, its days would pass for days of the
      // other series and be deleted with it.
      const isSeries = !old.recurrence && series.recurrence && isLinked(old, context);
      // Outside, the file of its series stays where it is.
      const isTakenOut = isElsewhere && old.recurrenceId !== '' && series.categoryId !== old.categoryId;
      const days = followSeries(exceptions, old, series, changed.carried);
      return {
        leftBehind: leftBehind(days),
        added: [],
        updated: [
          isSeries || isTakenOut ? series.copyWith(noLink) : series,
          ...(isElsewhere
            ? outsideDaysIn(context, days, { old, series }, changed.carried)
            : relinkExceptions(days, old, series, changed.carried)),
        ],
        removed: [],
      };
    }
  }
}

/** The uid by which other copies of the app find where a series goes on. */
function partUid({ id, icsUid, start }: CalendarEvent, date: DateTime): string {
  return idFromDay({ id: icsUid || id, start }, date);
}

function leftBehind(days: readonly FollowingDay[]): readonly DateTime[] {
  return days.flatMap(({ event, date, isLeftBehind }) => (isLeftBehind ? (event.deviceStart() ?? date) : []));
}

/** What to write when the user deletes an event. Occurrences that were changed on their own go with their series. */
export function removeEventOccurrence(
  context: EventSeriesContext,
  { series, date, scope }: Omit<OccurrenceChange<CalendarEvent>, 'edit'>,
): SeriesWrites<CalendarEvent> {
  const exceptions = detachedExceptionsOf(series, context);
  switch (scopeOf(series, date, scope)) {
    case 'single':
      return removeEventDays(context, series, [date]);
    case 'future': {
      const later = exceptions.filter(exception => exception.date.daysSince(date) >= 0);
      const { later: laterMilestones } = milestonesAround(series, date);
      return withoutEmptySeries(context, {
        added: [],
        updated: [laterMilestones.reduce(withoutMilestone, seriesBefore(series, date))],
        removed: later.map(({ event }) => event),
      });
    }
    case 'all':
      return { added: [], updated: [], removed: [series, ...exceptions.map(({ event }) => event)] };
  }
}

/** What to write when the user deletes some days of a series, each alone. */
export function removeEventDays(
  context: EventSeriesContext,
  series: CalendarEvent,
  dates: readonly DateTime[],
): SeriesWrites<CalendarEvent> {
  const icsUid = ensureSeriesUid(series, context) ?? undefined;
  return withoutEmptySeries(context, {
    added: [],
    updated: [series.copyWith({ exDates: exDatesWith(series, ...dates), icsUid })],
    removed: [],
  });
}

/**
 * Changed occurrences go where their day went, and into the calendar of their series. Those whose day is gone stay on as
 * events without a series.
 */
function relinkExceptions(
  exceptions: readonly FollowingDay[],
  old: CalendarEvent,
  next: CalendarEvent,
  carried: CarriedDays | null,
): readonly CalendarEvent[] {
  return exceptions.flatMap(({ event, date, hasFollowed }) => {
    const categoryId = event.categoryId === old.categoryId ? next.categoryId : event.categoryId;
    const day = carried?.get(date.epochDay);
    const link = carried && (day && next.icsUid ? seriesLink(next.icsUid, day) : noLink);
    const relinked = event.copyWith({ categoryId, ...link });
    const isSame = relinked.icsUid === event.icsUid && categoryId === event.categoryId;
    return isSame && !hasFollowed ? [] : [relinked];
  });
}

/** Changed occurrences in an outside calendar go where their day went when the series is cut. */
function outsideDaysAfterSplit(
  exceptions: readonly FollowingDay[],
  next: CalendarEvent,
  carried: CarriedDays,
): readonly CalendarEvent[] {
  return exceptions.map(({ event, date }) => {
    const day = carried.get(date.epochDay);
    return event.copyWith(day ? outsideLink(next, day) : noLink);
  });
}

/** In an outside calendar, changed occurrences go with the file of their series, whatever becomes of their day. */
function outsideDaysIn(
  context: EventSeriesContext,
  exceptions: readonly FollowingDay[],
  { old, series }: { readonly old: CalendarEvent; readonly series: CalendarEvent },
  carried: CarriedDays | null,
): readonly CalendarEvent[] {
  const { categoryId } = series;
  const leavesUtc = isInUtc(old) && !isInUtc(series);
  return exceptions.flatMap(({ event, date, hasFollowed }) => {
    const followed = carried?.get(date.epochDay);
    const isForgotten = carried !== null && !followed && forgetsDays(series, context);
    // By its name in UTC, a day that the series has no more could take out another one.
    const day = followed ?? (leavesUtc && fromUtc(date));
    const link = isForgotten ? noLink : day && outsideLink(series, day);
    const moved = event.copyWith({ categoryId, ...link });
    const isSame = moved.recurrenceId === event.recurrenceId && categoryId === event.categoryId;
    return isSame && !hasFollowed ? [] : [moved];
  });
}

/** A series leaves no record behind when its last day goes. Its changed days stay on as events without a series. */
export function withoutEmptySeries(
  context: EventSeriesContext,
  writes: SeriesWrites<CalendarEvent>,
): SeriesWrites<CalendarEvent> {
  const { added, updated, removed } = writes;
  const [series, ...others] = updated;
  if (!series || !isUsedUp(context.expander, series)) return writes;
  const written = new Set([...others, ...removed].map(({ id }) => id));
  const left = detachedExceptionsOf(series, context).filter(({ event }) => !written.has(event.id));
  // In an outside calendar, the changed days would go with the file of their series.
  const hasDays = left.length > 0 || added.some(({ recurrenceId }) => recurrenceId !== '');
  if (hasDays && isOutside(series, context)) return writes;
  return {
    ...writes,
    added: added.map(event => (isLinked(event, context) ? event.copyWith(noLink) : event)),
    updated: [...others, ...left.map(({ event }) => event.copyWith(noLink))],
    removed: [series, ...removed],
  };
}

/** Each part of an anniversary that is cut shows the milestones of its own time. */
function milestonesAround(
  anniversary: CalendarEvent,
  date: DateTime,
): { readonly earlier: readonly CalendarEvent[]; readonly later: readonly CalendarEvent[] } {
  const milestones = anniversaryMilestoneItems(anniversary);
  const isEarlier = ({ start }: CalendarEvent) => (start?.epochDay ?? 0) < date.epochDay;
  return {
    earlier: milestones.filter(isEarlier),
    later: milestones.filter(milestone => !isEarlier(milestone)),
  };
}
