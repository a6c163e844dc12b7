import type { Services } from '../../app_state/services.ts';
import { previousOf } from '../../cloud/queue/cloud_waiting.ts';
import type { SyncQueueEntry } from '../../cloud/queue/sync_queue_entry.ts';
import { type SyncQueueManager, syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import type { SyncedKind } from '../../cloud/synced_kind.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { uidOf } from '../../events/series/detached_exceptions.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';

/** An event of a linked calendar in all its states. */
export interface Member {
  readonly id: string;
  /** The event as it stands here. Null: it was deleted. */
  readonly mine: CalendarEvent | null;
  /** The event as its server had it when both were last in step. Null: the server has never had it, or nobody knows. */
  readonly former: CalendarEvent | null;
  /**
   * The event as requests have had it since, the last one first; null for its deletion. Each of them may have arrived.
   */
  readonly sent: readonly (CalendarEvent | null)[];
  readonly isWaiting: boolean;
}

type EntryStates = Pick<Member, 'former' | 'sent'>;

/** What was read from entries of the queue. Reading them takes longer than all else. */
const states = new WeakMap<SyncQueueEntry, EntryStates>();

/**
 * What belongs together: a series, its changed days, what was cut off it, and what has left it on its way into a calendar of
 * its own.
 */
export interface Family {
  readonly members: readonly Member[];
  /** Whether something of it is still to be sent. */
  readonly isWaiting: boolean;
}

/** An event alone, or a series with its changed days: what its server keeps together. */
export interface Group {
  readonly uid: string;
  readonly categoryId: string;
  /**
   * What the server may have of the group: first as it was when both were last in step, then as requests have had it
   * since. Whatever is like none of these, others have written.
   */
  readonly states: readonly (readonly CalendarEvent[])[];
  readonly wanted: readonly CalendarEvent[];
  /** The events that the group is to have by now, and those that are to go. */
  readonly members: readonly Member[];
  /** Whether something of the group is still to be sent, or has left it. */
  readonly isWaiting: boolean;
}

export function groupsOf(members: readonly Member[]): readonly Group[] {
  const eventsOf = ({ mine, former, sent }: Member) => [mine, former, ...sent].flatMap(event => event ?? []);
  const uids = new Set(members.flatMap(member => eventsOf(member).map(uidOf)));
  return [...uids].map(uid => {
    const isIn = (event: CalendarEvent | null) => event !== null && uidOf(event) === uid;
    const own = members.filter(member => eventsOf(member).some(isIn));
    // An event that was not sent then was as before.
    const stateAt = (at: number) =>
      own.flatMap(({ former, sent: { [at]: sent = former } }) => (sent && isIn(sent) ? sent : []));
    const count = Math.max(...own.map(({ sent }) => sent.length));
    const states = [-1, ...Array(count).keys()].map(stateAt);
    const wanted = own.flatMap(({ mine }) => (mine && isIn(mine) ? mine : []));
    const categoryId = [...wanted, ...states.flat()][0]?.categoryId ?? '';
    const isWaiting = own.some(one => one.isWaiting);
    const staying = own.filter(({ mine }) => !mine || isIn(mine));
    return { uid, categoryId, states, wanted, members: staying, isWaiting };
  });
}

/** The events of a calendar as its server had them when both were last in step, by their ids here. */
export function formerEvents(services: Services, categoryId: string): ReadonlyMap<string, CalendarEvent> {
  const members = membersIn(services, new Set([categoryId]));
  return new Map(members.flatMap(({ id, former }) => (former ? [[id, former]] : [])));
}

export class Families {
  private readonly byName = new Map<string, Member[]>();
  private readonly known = new Map<string, Family>();

  constructor(services: Services, calendars: ReadonlySet<string>) {
    for (const member of membersIn(services, calendars)) {
      for (const name of namesOf(member)) {
        const others = this.byName.get(name);
        if (others) others.push(member);
        else this.byName.set(name, [member]);
      }
    }
  }

  /**
   * The family of these events, whether they are stored or not. It is the same object for all that belongs together.
   */
  of(events: readonly CalendarEvent[]): Family {
    return this.named(events.flatMap(namesOfEvent));
  }

  /** The family of an event, given by its id or uid. */
  ofName(name: string): Family {
    return this.named([familyOf(name)]);
  }

  private named(given: readonly string[]): Family {
    const names = new Set(given);
    for (const name of names) {
      const known = this.known.get(name);
      if (known) return known;
    }
    const members = new Set<Member>();
    // This set grows meanwhile.
    for (const name of names) {
      for (const member of this.byName.get(name) ?? []) {
        members.add(member);
        for (const other of namesOf(member)) names.add(other);
      }
    }
    const family = { members: [...members], isWaiting: [...members].some(({ isWaiting }) => isWaiting) };
    for (const name of names) this.known.set(name, family);
    return family;
  }
}

function membersIn(services: Services, calendars: ReadonlySet<string>): readonly Member[] {
  const queue = services.get(syncQueueManagerKey);
  const events = services.get(eventManagerKey);
  const kind = eventKindOf(queue);
  const entries = queue.waiting.filter(({ entityType }) => entityType === 'event');
  const waiting = new Map(entries.map(entry => [entry.entityId, entry]));
  const isHere = (event: CalendarEvent | null) => event !== null && calendars.has(event.categoryId);
  const stored = [...calendars].flatMap(id => events.eventsOfCategory(id));
  const inStep = stored.flatMap((mine): Member | [] =>
    waiting.has(mine.id)
      ? []
      : { id: mine.id, mine, former: mine.remoteId ? mine : null, sent: [], isWaiting: false },
  );
  const changed = entries.flatMap((entry): Member | [] => {
    const { entityId: id, isDeletion } = entry;
    const mine = isDeletion ? null : events.findStored(id);
    const known = statesOf(kind, entry);
    return [mine, known.former, ...known.sent].some(isHere) ? { id, mine, ...known, isWaiting: true } : [];
  });
  return [...inStep, ...changed];
}

/** The queue's kind for events. Without it nothing of a linked calendar is ever sent. */
export function eventKindOf(queue: SyncQueueManager): SyncedKind {
  const kind = queue.kindOf('event');
  if (!kind) throw new TypeError('Events are not queued');
  return kind;
}

function statesOf(kind: SyncedKind, entry: SyncQueueEntry): EntryStates {
  const known = states.get(entry);
  if (known) return known;
  const read = (previous: string | null) => {
    const event = previous && previousOf(kind, entry.copyWith({ previous }));
    return event instanceof CalendarEvent ? event : null;
  };
  // The etags in these texts are those of the former state.
  const sent = entry.sent.map(text => read(text)?.copyWith({ etag: '' }) ?? null);
  const found = { former: read(entry.previous), sent };
  states.set(entry, found);
  return found;
}

function namesOf({ mine, former, sent }: Member): readonly string[] {
  return [mine, former, ...sent].flatMap(event => (event ? namesOfEvent(event) : []));
}

/** Other copies of the app know a series by its uid alone, and what has just left it is known by its id. */
function namesOfEvent({ id, icsUid }: CalendarEvent): readonly string[] {
  return [familyOf(id), ...(icsUid ? [familyOf(icsUid)] : [])];
}
