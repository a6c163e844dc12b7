import type { DateTime } from '../../base/time/date_time.ts';
import type { CalendarEvent } from '../model/calendar_event.ts';
import { seriesFrom } from '../series/change_occurrence.ts';
import { isWhole, noLink, outsideLink, replacedDate, uidOf } from '../series/detached_exceptions.ts';
import { exDatesWith } from '../series/exclusion_dates.ts';
import { followSeries } from '../series/follow_series.ts';
import { overTheirs, usualDay } from '../series/over_theirs.ts';
import { sameDayIn } from '../series/reschedule_series.ts';
import { originIn } from '../series/series_family.ts';
import type { SeriesContext } from '../series/series_item.ts';
import { type ItemVersions, isEditedItem } from './merge_item.ts';
import { goesOn, haveLostAllDays, mergeParts, partWith } from './merge_parts.ts';

/**
 * A series in a linked calendar, its changed days and what was cut off it: as they stand here, as their server has them, and
 * as it had them when both were last in step. An event has the same id in all three.
 */
export type FamilyVersions = ItemVersions<readonly CalendarEvent[]>;

interface MergedFamily {
  readonly events: readonly CalendarEvent[];
  /**
   * Events that the user has worked on and that have no place there any more: others have ended or deleted their
   * series.
   */
  readonly left: readonly CalendarEvent[];
  /** Days of theirs that came under ids unknown here: the ids that these days have here, by the unknown ones. */
  readonly found: ReadonlyMap<string, string>;
}

type Side = 'mine' | 'theirs' | 'previous';

/** A day of a series. */
interface Place {
  readonly series: CalendarEvent;
  readonly date: DateTime;
}

/** A changed day, and the one that it replaces. */
interface Day extends Place {
  readonly event: CalendarEvent;
}

const sides = ['previous', 'mine', 'theirs'] as const;

/** What becomes of a family that was changed here and there. */
export function mergeFamily(context: SeriesContext, versions: FamilyVersions): MergedFamily {
  const merge = new FamilyMerge(context, versions);
  for (const series of versions.previous.filter(isWhole)) merge.takeSeries(series);
  merge.takeNew();
  merge.takeDays();
  const { events, left, found } = merge;
  return { events: [...events.values()], left, found };
}

/** Whether somebody has changed more than what follows from other days. */
export function isWorkedOn(event: CalendarEvent, before: CalendarEvent): boolean {
  const { id, icsUid, recurrenceId, recurrenceIdDate, etag, googleSyncedRecurrenceFingerprint } = before;
  const names = { id, icsUid, recurrenceId, recurrenceIdDate, etag, googleSyncedRecurrenceFingerprint };
  return isEditedItem(event.copyWith(names), before);
}

class FamilyMerge {
  readonly events = new Map<string, CalendarEvent>();
  readonly left: CalendarEvent[] = [];
  readonly found = new Map<string, string>();
  /** Series that were deleted here, and have come back whole. */
  private readonly returned = new Set<string>();
  private readonly parts = new Map<string, ReturnType<typeof mergeParts<CalendarEvent>>>();

  constructor(
    private readonly context: SeriesContext,
    private readonly versions: FamilyVersions,
  ) {}

  takeSeries(previous: CalendarEvent): void {
    const { context } = this;
    const mine = this.find('mine', previous.id);
    const theirs = this.find('theirs', previous.id);
    const both = { mine: mine ?? ended(previous), theirs: theirs ?? ended(previous), previous };
    const cut = this.partsOf(both);
    this.parts.set(previous.id, cut);
    for (const { item, day, isOwn } of cut.parts) {
      const isThere =
        !isOwn ||
        sameDayIn(context.expander, both.theirs, previous, day) !== null ||
        cut.parts.some(part => !part.isOwn && !part.day.isAfter(day));
      if (isThere) this.events.set(item.id, item);
      else this.left.push(item);
    }
    if (mine && theirs) {
      const merged = overTheirs({ previous, record: mine }, theirs);
      if (!merged.recurrence || !haveLostAllDays(context, both, merged)) this.events.set(merged.id, merged);
    } else if (theirs) {
      // A deletion gives way to what its user has not seen.
      if (!goesOn('mine', cut) && this.hasNews(previous, theirs)) {
        this.events.set(theirs.id, theirs);
        this.returned.add(theirs.id);
      }
    } else if (mine && !goesOn('theirs', cut)) {
      if (isWorkedOn(mine, previous)) this.left.push(mine);
    }
  }

  /** Takes series that only one side has yet, or that have arrived without an answer. */
  takeNew(): void {
    const isKnown = ({ id }: CalendarEvent) =>
      this.events.has(id) ||
      this.find('previous', id) !== null ||
      this.left.some(event => event.id === id) ||
      [...this.parts.values()].some(({ doubled }) => doubled.some(event => event.id === id));
    for (const event of [...this.versions.mine, ...this.versions.theirs]) {
      if (isWhole(event) && !isKnown(event)) this.events.set(event.id, event);
    }
  }

  takeDays(): void {
    const days = new Map<string, { place: Place | null } & Partial<Record<Side, Day>>>();
    for (const side of sides) {
      for (const event of this.versions[side].filter(one => !isWhole(one))) {
        const day = this.dayOf(side, event);
        const place = day && this.placeOf(day);
        const key = place ? `${place.series.id} ${place.date.epochDay}` : event.id;
        if (day) days.set(key, { place, ...days.get(key), [side]: day });
        else days.set(event.id, { place });
      }
    }
    for (const [key, { place, mine, theirs, previous }] of days) {
      if (place) this.takeDay(place, { mine, theirs, previous });
      else this.takeAlone(key, (mine ?? theirs ?? previous) !== undefined);
    }
  }

  private partsOf(versions: ItemVersions<CalendarEvent>): ReturnType<typeof mergeParts<CalendarEvent>> {
    if (!versions.previous.recurrence) return { parts: [], doubled: [] };
    const { mine, theirs } = this.versions;
    const own = mine.filter(event => isWhole(event) && !this.find('previous', event.id));
    const others = theirs.filter(event => isWhole(event) && !this.find('previous', event.id));
    const unknown = others.filter(({ id }) => !this.find('mine', id));
    const fresh = [...own.map(event => event.copyWith({ remoteId: '' })), ...unknown];
    // Copies of the app know each other's series by their uids alone.
    const ids = new Map([...fresh, versions.previous].map(event => [uidOf(event), event.id]));
    const named = (event: CalendarEvent) => event.copyWith({ id: uidOf(event) });
    const known = (event: CalendarEvent) => event.copyWith({ id: ids.get(event.id) ?? event.id });
    const { id } = named(versions.previous);
    const { parts, doubled } = mergeParts(
      this.context,
      {
        mine: versions.mine.copyWith({ id }),
        theirs: versions.theirs.copyWith({ id }),
        previous: versions.previous.copyWith({ id }),
      },
      { stored: fresh.map(named), met: apart },
      ({ mine: part, theirs, previous }) => {
        // Where others have cut off this part, the user's changes are the other side.
        const isOthers = part.id !== theirs.id && unknown.some(event => uidOf(event) === part.id);
        if (!isOthers) return overTheirs({ record: part, previous }, theirs);
        const { id, icsUid, remoteId } = part;
        return overTheirs({ record: theirs, previous }, part).copyWith({ id, icsUid, remoteId });
      },
    );
    return {
      parts: parts.map(part => ({ ...part, item: known(part.item) })),
      doubled: doubled.map(known),
    };
  }

  private takeDay(place: Place, versions: Readonly<Record<Side, Day | undefined>>): void {
    const { series, date } = place;
    const usual = usualDay(series, date);
    const onPlace = (day: Day | undefined) => day && withSeries(day, place);
    const [mine, theirs, former] = [versions.mine, versions.theirs, versions.previous].map(onPlace);
    const previous = former ?? usual;
    if (mine && theirs) {
      const isKnown = [...this.versions.mine, ...this.versions.previous].some(({ id }) => id === theirs.id);
      if (!isKnown) this.found.set(theirs.id, mine.id);
      this.put(place, overTheirs({ record: mine, previous }, theirs));
    } else if (mine) {
      // Nobody there has changed this day, unless somebody has cancelled it.
      const isCancelled = former !== undefined || this.isLeftOut('theirs', place);
      if (!isCancelled) this.put(place, mine);
      else if (isWorkedOn(mine, previous)) this.left.push(mine);
    } else if (theirs) {
      // With its series some programs take a changed day along, others leave it as it was: neither is an edit of it.
      const states = [
        [theirs, former],
        [versions.theirs?.event, versions.previous?.event],
      ] as const;
      const isEdited = states.every(([now, before]) => !now || !before || isWorkedOn(now, before));
      if (isEdited || this.returned.has(series.id)) this.put(place, theirs);
    }
  }

  private put({ series, date }: Place, event: CalendarEvent): void {
    const now = this.events.get(series.id) ?? series;
    this.events.set(series.id, now.copyWith({ exDates: exDatesWith(now, date) }));
    this.events.set(event.id, event.copyWith(outsideLink(now, date)));
  }

  /** Takes a day that no series has, or that is stored alone, since the app has no rule for its series. */
  private takeAlone(id: string, hasLostSeries: boolean): void {
    const [previous, mine, theirs] = sides.map(side => this.find(side, id));
    if (mine && theirs)
      this.events.set(id, overTheirs({ previous: previous ?? theirs, record: mine }, theirs));
    else if (mine && (!previous || isWorkedOn(mine, previous))) this.left.push(mine);
    else if (theirs && (!previous || isWorkedOn(theirs, previous)))
      this.events.set(id, theirs.copyWith(hasLostSeries ? noLink : {}));
  }

  private hasNews(previous: CalendarEvent, theirs: CalendarEvent): boolean {
    return isWorkedOn(theirs, previous) || this.hasChangedDays(previous);
  }

  /** Whether others have changed single days of a series since both were in step. */
  private hasChangedDays(series: CalendarEvent): boolean {
    return this.versions.theirs.some(event => {
      if (isWhole(event) || this.dayOf('theirs', event)?.series.id !== series.id) return false;
      const previous = this.find('previous', event.id);
      return !previous || isWorkedOn(event, previous);
    });
  }

  /** Whether this side has cancelled the day since both were in step. */
  private isLeftOut(side: 'mine' | 'theirs', place: Place): boolean {
    const isOut = (one: Side) => {
      const series = this.find(one, place.series.id);
      const day = series && sameDayIn(this.context.expander, series, place.series, place.date);
      return series ? !day || series.exDates?.some(date => date.isSameDay(day)) === true : null;
    };
    return isOut(side) === true && isOut('previous') === false;
  }

  private dayOf(side: Side, event: CalendarEvent): Day | null {
    const series = this.versions[side].find(
      one => isWhole(one) && one.recurrence && uidOf(one) === event.icsUid,
    );
    const date = series && replacedDate(event, series.copyWith({ icsUid: event.icsUid }));
    return date ? { event, series, date } : null;
  }

  /** Where a day lies by now. */
  private placeOf({ series, date }: Place): Place | null {
    const { context, parts: cuts } = this;
    for (const [id, { parts, doubled }] of cuts) {
      const previous = this.find('previous', id);
      const origin = doubled.some(item => item.id === series.id) && originIn(uidOf(series));
      const part = parts.find(({ item }) =>
        origin ? originIn(uidOf(item)) === origin : item.id === series.id,
      );
      if (!previous || (!part && series.id !== id)) continue;
      const whole = part ? seriesFrom(context, previous, part.day) : previous;
      const day = sameDayIn(context.expander, whole, series, date);
      // No rule has it: it keeps the name under which it stands beside its series.
      if (!day) break;
      const now = this.events.get(id);
      const there = now && sameDayIn(context.expander, now, previous, day);
      if (there) return { series: now, date: there };
      const found = partWith(context, previous, parts, day);
      return found && { series: found.item, date: found.date };
    }
    const now = this.events.get(series.id);
    return now ? { series: now, date } : null;
  }

  private find(side: Side, id: string): CalendarEvent | null {
    return this.versions[side].find(event => event.id === id) ?? null;
  }
}

/** Tells the sides apart where no ids were met: what was made here has no name there yet. */
const apart = {
  asMet: (event: CalendarEvent) => event,
  sideOf: ({ remoteId }: CalendarEvent) => (remoteId === '' ? ('mine' as const) : ('theirs' as const)),
};

/** The series for a side that has deleted it: all of its days may have gone to others. */
function ended(series: CalendarEvent): CalendarEvent {
  const until = series.start?.date ?? null;
  return series.copyWith({ recurrence: series.recurrence?.copyWith({ until, count: null }) });
}

/** A changed day as it would be had its series always been this one. */
function withSeries({ event, series, date }: Day, place: Place): CalendarEvent {
  const carried = new Map([[date.epochDay, place.date]]);
  return followSeries([{ event, date }], series, place.series, carried)[0]?.event ?? event;
}
