import { ServiceKey, type Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { mergeFamily } from '../../events/cloud/merge_family.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { inStep } from '../../events/model/sync_record.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { isWhole, uidOf } from '../../events/series/detached_exceptions.ts';
import type { EventEdit } from '../../events/store/event_edit.ts';
import { hasSameTimes, isAmong } from '../../exchange/ics/edit/edit_times.ts';
import { partsInFile } from '../../exchange/ics/edit/write_event.ts';
import { eventKindOf, type Family, type Group, groupsOf, type Member } from './families.ts';
import { keepDeletedEvent } from './keep_unsent_events.ts';
import { isSameThere, readAgain, statesAsTold, stateThere } from './read_again.ts';
import { withServerFields } from './with_server_fields.ts';

interface FetchedFamily {
  readonly found: readonly CalendarEvent[];
  /** Whether what the server had of an event before is replaced by what was found. */
  readonly isReplaced: (former: CalendarEvent) => boolean;
  readonly newEvent: (fetched: CalendarEvent) => CalendarEvent;
  /** What the server says, completed by what it has no words for. */
  readonly settle?: ((fetched: CalendarEvent, known: CalendarEvent) => CalendarEvent) | undefined;
}

/** Brings together what waits to be sent to a linked calendar and what others have changed there. */
export class WaitingFamilies {
  /** The uids of files that no calendar of their account has any more. */
  readonly gone = new Set<string>();
  /** Calendars whose last answer was not taken over as a whole: some events were left for the next time. */
  readonly unfinished = new Set<string>();
  /** Rises before and after requests that change something: what a server says meanwhile may be older. */
  writes = 0;
  underWay = 0;
  /** Rises with each family that was brought together. */
  merges = 0;

  constructor(private readonly services: Services) {}

  async send<T>(request: () => Promise<T>): Promise<T> {
    this.writes++;
    this.underWay++;
    try {
      return await request();
    } finally {
      this.underWay--;
      this.writes++;
    }
  }

  /** Merges a family. The result is to be called once the change is stored. */
  merge(edit: EventEdit, { members }: Family, fetched: FetchedFamily): () => Promise<void> {
    const { services } = this;
    const needs = seriesNeedsOf(services);
    const mine = members.flatMap(one => one.mine ?? []);
    const { read, unheard, previous } = this.statesOf(members, fetched);
    // An event that has gone to another series may still be in its old one.
    const isLeaving = (event: CalendarEvent) =>
      read.filter(({ id }) => id === event.id).length > 1 &&
      mine.some(one => one.id === event.id && uidOf(one) !== uidOf(event));
    const isMerged = (event: CalendarEvent) => !isLeaving(event) && !unheard.has(uidOf(event));
    const { events, left, found } = mergeFamily(needs, {
      mine,
      theirs: read.filter(isMerged),
      previous: previous.filter(isMerged),
    });
    const theirs = read.map(event => event.copyWith({ id: found.get(event.id) }));
    const copiesOf = (id: string) => theirs.filter(event => event.id === id);
    const there = new Map(theirs.map(event => [event.id, event]));
    for (const event of events) {
      const known = there.get(event.id);
      const isSent = known && copiesOf(event.id).length === 1 && isSameThere(event, known);
      const marks = isSent ? inStep : ({ syncStatus: 'pending' } as const);
      const names = { remoteId: known?.remoteId ?? '', etag: known?.etag ?? '' };
      edit.addEvent(event.copyWith({ ...names, ...marks }), { sync: false });
    }
    const kept = new Set([...events, ...left].map(({ id }) => id));
    const leftUids = new Set(left.filter(({ recurrenceId }) => recurrenceId === '').map(uidOf));
    const isKept = (event: CalendarEvent) => kept.has(event.id) || leftUids.has(uidOf(event));
    for (const event of mine) if (!isKept(event)) edit.deleteEvent(event.id, { sync: there.has(event.id) });
    return async () => {
      this.merges++;
      const queue = services.get(syncQueueManagerKey);
      const isLeft = (id: string) =>
        !events.some(event => event.id === id) && mine.some(event => event.id === id && isKept(event));
      const ids = [...new Set([...members, ...theirs].map(({ id }) => id))];
      await queue.noteThere(
        eventKindOf(queue),
        ids.filter(id => !isLeft(id)),
        there,
      );
      const others = ids.map(id => [id, copiesOf(id).filter(event => event !== there.get(id))] as const);
      await queue.noteSent(eventKindOf(queue), new Map(others.filter(([, copies]) => copies.length > 0)));
      for (const event of left) {
        const isWithSeries = event.recurrenceId !== '' && leftUids.has(uidOf(event));
        if (!isWithSeries) await keepDeletedEvent(services, event);
      }
    };
  }

  /** Whether others have changed the family. What it was like, and what was sent since, is none of theirs. */
  hasNews({ members }: Family, { found, isReplaced }: FetchedFamily): boolean {
    const { expander } = seriesNeedsOf(this.services);
    const groups = groupsOf(members);
    const uids = new Set(groups.map(({ uid }) => uid));
    const isKnown = (group: Group) => {
      const read = found.filter(event => uidOf(event) === group.uid);
      const isFetched = read.length > 0 || group.states[0]?.some(isReplaced);
      return !isFetched || stateThere(expander, group.states, read) !== null;
    };
    return (
      found.some(event => !uids.has(uidOf(event))) ||
      groups.some(group => this.gone.has(group.uid) || !isKnown(group))
    );
  }

  /** What the server has by now, and what others have found there when they changed it. */
  private statesOf(
    members: readonly Member[],
    { found, isReplaced, newEvent, settle }: FetchedFamily,
  ): Record<'read' | 'previous', readonly CalendarEvent[]> & { readonly unheard: ReadonlySet<string> } {
    const { expander } = seriesNeedsOf(this.services);
    const groups = groupsOf(members);
    const known = new Set(groups.map(({ uid }) => uid));
    const both = groups.map(group => {
      const { uid, wanted } = group;
      const read = found.filter(event => uidOf(event) === uid);
      const states = statesAsTold(group.states, read);
      const [former = [], ...sent] = states;
      const isFetched = read.length > 0 || this.gone.has(uid) || former.some(isReplaced);
      if (!isFetched) return { uid, theirs: former, previous: former };
      const base = closestState(expander, states, read);
      const ids = new Set(base.map(({ id }) => id));
      const others = [former, ...sent, wanted].flat().filter(({ id }) => !ids.has(id));
      const theirs = readAgain(expander, read, [...base, ...others]).map(one =>
        withServerFields(
          one.known ?? newEvent(one.read),
          one.known && settle ? settle(one.read, one.known) : one.read,
        ),
      );
      const previous = foundByOthers({ ...group, states }, base, theirs);
      const isNew = former.length === 0 && stateThere(expander, states, read) !== null;
      return {
        uid,
        theirs,
        previous,
        isNew,
        isBehind: read.length > 0 && sent.length > 0 && base === former,
      };
    });
    // What was cut off a series is still a part of it for others, as long as the series has not let it go.
    const unheard = both.some(({ isBehind }) => isBehind) ? both.filter(({ isNew }) => isNew) : [];
    const unknown = found.filter(event => !known.has(uidOf(event)));
    return {
      read: [
        ...both.flatMap(({ theirs }) => theirs),
        ...unknown.map(event => withServerFields(newEvent(event), event)),
      ],
      unheard: new Set(unheard.map(({ uid }) => uid)),
      previous: both.flatMap(({ previous }) => previous),
    };
  }
}

/** The state of a group on which others have built. */
function closestState(
  expander: RecurrenceExpander,
  states: Group['states'],
  read: readonly CalendarEvent[],
): readonly CalendarEvent[] {
  const [former = [], ...sent] = states;
  const [before, now] = [former, read].map(events => events.find(isWhole));
  const hasArrived = (events: readonly CalendarEvent[]) => {
    const series = events.find(isWhole);
    return series && now ? !before || isAfter(now, before, series) : !series === !now;
  };
  return stateThere(expander, states, read) ?? sent.find(hasArrived) ?? former;
}

/**
 * Whether a request has arrived that made `sent` of `before`. That takes that nothing is left of what it has replaced:
 * a coincidence is no proof.
 */
function isAfter(now: CalendarEvent, before: CalendarEvent, sent: CalendarEvent): boolean {
  return partsInFile.every(isSamePart => isSamePart(before, sent) || !isSamePart(before, now));
}

/**
 * What others have found there when they changed a group, event by event: some of its requests may have arrived, and
 * others not.
 */
function foundByOthers(
  { states, wanted }: Group,
  base: readonly CalendarEvent[],
  theirs: readonly CalendarEvent[],
): readonly CalendarEvent[] {
  const series = theirs.find(isWhole);
  // Between two requests of a group, a changed day may be as usual, and the server does not tell of it. Whoever cancels
  // a day leaves it out.
  const isForgotten = (versions: readonly (CalendarEvent | null)[]) => {
    const dates = versions.flatMap(event => event?.recurrenceIdDate ?? []);
    const isLeftOut = dates.some(date => isAmong([date], series?.exDates ?? []));
    return states.length > 1 && series !== undefined && dates.length > 0 && !isLeftOut;
  };
  // A changed day that is to be cancelled may be as usual in between.
  const isLeftAsItWas = (day: DateTime) =>
    new Set(states.map(events => events.some(({ recurrenceIdDate: date }) => date?.isSameDay(day)))).size ===
    1;
  const ids = new Set([...base, ...theirs].map(({ id }) => id));
  return [...ids].flatMap(id => {
    const versions = states.map(events => events.find(event => event.id === id) ?? null);
    const there = theirs.find(event => event.id === id);
    const known = base.find(event => event.id === id) ?? versions.find(event => event !== null);
    // After a crash nobody knows what the server had before: what stands here holds.
    if (!known) return there && wanted.some(event => event.id === id && event.remoteId !== '') ? there : [];
    if (!there) return isForgotten(versions) || versions.includes(null) ? [] : known;
    const [former, ...sent] = versions;
    const isSaid = (event: CalendarEvent | null) =>
      event !== null && partsInFile.every(isSamePart => isSamePart(event, there));
    const found =
      versions.find(isSaid) ??
      (former ? (sent.find(event => event && isAfter(there, former, event)) ?? former) : known);
    if (!isWhole(found)) return found;
    const left = versions.map(event => (event && hasSameTimes(event, found) && event.exDates) || []);
    const exDates = left
      .flat()
      .filter(
        day =>
          isAmong([day], there.exDates ?? []) ||
          (isLeftAsItWas(day) && left.every(days => isAmong([day], days))),
      );
    return found.copyWith({ exDates });
  });
}

const waitingFamiliesKey = new ServiceKey<WaitingFamilies>('waitingFamilies');

/** The instance for all accounts, made for the first that needs it. */
export function waitingFamiliesOf(services: Services): WaitingFamilies {
  const known = services.find(waitingFamiliesKey);
  if (known) return known;
  const families = new WaitingFamilies(services);
  services.provide(waitingFamiliesKey, families);
  return families;
}
