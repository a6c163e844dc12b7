import type { Services } from '../../app_state/services.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import type { ChangeSender, OutgoingChange, SendResult } from '../../cloud/synced_kind.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { isWhole, noLink } from '../../events/series/detached_exceptions.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { unheldRepeat } from '../../events/series/unheld_repeat.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import { HttpError } from '../../platform/http.ts';
import { accountSyncKey } from './account_sync.ts';
import { withCalendarReminders } from './calendar_reminders.ts';
import { eventKindOf, Families, type Group, groupsOf, type Member } from './families.ts';
import { isSameThere, readAgain, stateThere } from './read_again.ts';
import { waitingFamiliesOf } from './waiting_families.ts';
import { withServerFields } from './with_server_fields.ts';

/** An event alone, or a series with its changed days, as a server has it. */
export interface OpenGroup {
  /** The calendar in which the group lies by now. */
  readonly categoryId: string;
  /** The events with their names and versions at the server. */
  readonly events: readonly CalendarEvent[];
}

/** Where an event comes from that has left another group: what it was there, or the series that it has left. */
export interface Origin<Open> {
  readonly open: Open;
  readonly event: CalendarEvent;
  /** All that the other group has, as it is known here. */
  readonly there: readonly CalendarEvent[];
}

export interface GroupChange {
  /** The events as the server has them, with the ids that they have here. */
  readonly previous: readonly CalendarEvent[];
  /** The events as they are to be. */
  readonly wanted: readonly CalendarEvent[];
}

/**
 * A calendar of a server. `create` and `write` give the events as the server has them then, and null where somebody was
 * faster.
 */
export interface GroupPlace<Open extends OpenGroup> {
  /**
   * Opens a group wherever it is by now. Null: it is gone. `known` is one of its events, with the name that it has or
   * will get there.
   */
  open(known: CalendarEvent, isMovedHere: boolean): Promise<Open | null>;
  create(change: GroupChange, origin: Origin<Open> | null): Promise<readonly CalendarEvent[] | null>;
  /** Changes a group. Without any wanted events it is deleted. */
  write(open: Open, change: GroupChange): Promise<readonly CalendarEvent[] | null>;
}

interface ReadGroup<Open extends OpenGroup> {
  readonly group: Group;
  readonly place: GroupPlace<Open>;
  /** The group at its server. Null: there is none. */
  readonly open: Open | null;
  /** What the server has of it, as it is known here. */
  readonly there: readonly CalendarEvent[];
}

/** Thrown when somebody else has changed a group since both sides were in step. */
export class ChangedThereError extends Error {}

/** Thrown for a changed day that the server's series does not have: from then on it is an event of its own. */
export class NoSuchDayError extends Error {
  constructor(readonly day: CalendarEvent) {
    super();
  }
}

/** Thrown when somebody else has put a group into another calendar of its account. */
class MovedThereError extends Error {
  constructor(
    readonly group: Group,
    readonly open: OpenGroup,
  ) {
    super();
  }
}

/** Once others were faster so many times, the server is left alone for a while after each further time. */
const mostLosses = 10;

/**
 * Sends to a calendar that others change too: what stands here goes there whole, as long as the server has what it had when
 * both were last in step. Else the calendar is fetched, which brings both together.
 */
export abstract class FamilySender<Open extends OpenGroup> implements ChangeSender<CalendarEvent> {
  readonly keepsSent = true;
  /** How often others were faster since something has arrived. */
  private losses = 0;

  constructor(protected readonly services: Services) {}

  async send(change: OutgoingChange<CalendarEvent>): Promise<SendResult<CalendarEvent>> {
    const { id, record, previous, categoryId } = change;
    const calendars = new Set([categoryId, previous?.categoryId ?? categoryId]);
    const category = this.services.get(calendarAccountManagerKey).findCalendarCategory(categoryId);
    if (!record && previous && category && !category.isWritable) {
      // An event that was to be deleted from a calendar comes back when that has become read-only.
      await this.kind.putBack?.(id, previous);
      await this.queue.noteThere(this.kind, [id], new Map([[id, previous]]));
      return { isSent: true };
    }
    const refusal = record && this.refusalOf(record);
    if (refusal) return { isSent: false, text: refusal };
    const { members } = new Families(this.services, calendars).ofName(id);
    try {
      const isSent = await waitingFamiliesOf(this.services).send(() =>
        this.sendFamily(members.map(member => this.withoutRefused(member))),
      );
      if (isSent) {
        this.losses = 0;
        return { isSent };
      }
      this.queue.processQueue();
      return { isSent, isPostponed: true };
    } catch (error) {
      if (error instanceof MovedThereError) return this.follow(error);
      if (error instanceof NoSuchDayError) return this.takeOut(error.day);
      if (!(error instanceof ChangedThereError)) throw error;
    }
    return this.bringTogether(calendars, members);
  }

  /** Where the groups of a calendar lie. Null: the calendar is gone. */
  protected abstract placeOf(categoryId: string): GroupPlace<Open> | null;

  /** An event as its server will have it once it has heard of it. */
  protected asTold(event: CalendarEvent): CalendarEvent {
    return event;
  }

  /** Why its server cannot hold an event, if so. */
  protected refusalOf(event: CalendarEvent): string | null {
    return unheldRepeat(event);
  }

  private get queue() {
    return this.services.get(syncQueueManagerKey);
  }

  private get kind() {
    return eventKindOf(this.queue);
  }

  /**
   * The member as it can be sent. An event that the server cannot hold waits alone: the others go with what the server
   * had of it before.
   */
  private withoutRefused(member: Member): Member {
    const { mine, former } = member;
    return mine && this.refusalOf(mine) ? { ...member, mine: former, isWaiting: false } : member;
  }

  /**
   * Sends all of a family that waits. What its server had before stays known until all has arrived: only then both are
   * in step again. False: something was changed here while the server was asked.
   */
  private async sendFamily(members: readonly Member[]): Promise<boolean> {
    const groups: ReadGroup<Open>[] = [];
    for (const group of groupsOf(members)) {
      const place = group.isWaiting && this.placeOf(group.categoryId);
      if (place) groups.push(await this.read(group, place));
    }
    // Nothing is sent of a version that is out of date: if the event is deleted by now, nobody would know that it was
    // sent.
    if (members.some(({ id, mine, isWaiting }) => isWaiting && mine && this.kind.find(id) !== mine))
      return false;
    const waiting = members
      .filter(({ isWaiting }) => isWaiting)
      .map(({ id, mine, sent }) => ({ id, next: mine && this.asTold(mine), sent }));
    const isNoted = waiting.every(({ next, sent: [last] }) => last !== undefined && isSameThere(next, last));
    const sent = new Map(waiting.map(({ id, next, sent }) => [id, [next, ...sent]]));
    if (!isNoted) await this.queue.noteSent(this.kind, sent);
    const there = new Map<string, CalendarEvent>();
    // What leaves a series is there before the series lets it go.
    for (const one of groups.toSorted((a, b) => Number(a.open !== null) - Number(b.open !== null))) {
      for (const event of await this.write(one, groups)) there.set(event.id, event);
    }
    for (const { id, mine } of members) {
      const event = there.get(id);
      const now = event && this.kind.find(id);
      // The event may have left its series meanwhile.
      const names = now !== mine && now instanceof CalendarEvent ? { icsUid: now.icsUid } : {};
      if (mine && event) await this.kind.acknowledge(mine, event.copyWith(names));
    }
    await this.queue.noteThere(this.kind, waitingIds(members), there);
    return true;
  }

  /** Reads what the server has of a group. Fails where that is something else than it had. */
  private async read(group: Group, place: GroupPlace<Open>): Promise<ReadGroup<Open>> {
    const { uid, states, wanted, categoryId } = group;
    const [previous = [], ...sent] = states;
    // A group that was sent and never in step lies under the name of a new one. Its event may still have the name that
    // it had in the series it has left.
    const known = previous[0] ?? sent.flat().find(isWhole)?.copyWith({ remoteId: '' }) ?? unknownOf(group);
    if (!known) return { group, place, open: null, there: [] };
    const open = await place.open(known, known.categoryId !== categoryId);
    if (!open) {
      if (wanted.length > 0 && states.every(events => events.length > 0)) {
        waitingFamiliesOf(this.services).gone.add(uid);
        throw new ChangedThereError();
      }
      return { group, place, open, there: [] };
    }
    if (open.categoryId !== categoryId && wanted.length > 0) throw new MovedThereError(group, open);
    const { expander } = seriesNeedsOf(this.services);
    const read = withCalendarReminders(this.services, categoryId, open.events);
    const there = stateThere(expander, states, read);
    if (!there) throw new ChangedThereError();
    const named = readAgain(expander, read, there).flatMap(({ read: { remoteId, etag }, known: event }) =>
      event ? event.copyWith({ remoteId, etag }) : [],
    );
    return { group, place, open, there: named };
  }

  /** Writes a group. Gives the events as the server has them then. */
  private async write(
    { group, place, open, there }: ReadGroup<Open>,
    others: readonly ReadGroup<Open>[],
  ): Promise<readonly CalendarEvent[]> {
    const { wanted, categoryId } = group;
    if (!open && wanted.length === 0) return [];
    const change = { previous: there, wanted };
    const written = open
      ? await place.write(open, change)
      : await place.create(change, originOf(wanted, others));
    if (!written) throw new ChangedThereError();
    const { expander } = seriesNeedsOf(this.services);
    return [...asKnown(expander, withCalendarReminders(this.services, categoryId, written), wanted).values()];
  }

  private async takeOut({ id }: CalendarEvent): Promise<SendResult<CalendarEvent>> {
    const events = this.services.get(eventManagerKey);
    await events.saveEvent(id, event => event.copyWith(noLink), { touch: false });
    this.queue.processQueue();
    return { isSent: false, isPostponed: true };
  }

  private async follow({ group, open }: MovedThereError): Promise<SendResult<CalendarEvent>> {
    const { categoryId, events } = open;
    const [previous = []] = group.states;
    const name = stripComponentMarker(events[0]?.remoteId ?? '');
    const moved = (event: CalendarEvent) => {
      const file = stripComponentMarker(event.remoteId);
      const isNamed = previous.length > 0 && (file !== event.remoteId || group.wanted.length === 1);
      return event.copyWith({
        categoryId,
        ...(isNamed && event.remoteId && { remoteId: name + event.remoteId.slice(file.length) }),
      });
    };
    await this.services.get(eventManagerKey).change(edit => {
      for (const { id } of group.wanted) edit.saveEvent(id, moved, { sync: false, touch: false });
    });
    const formers = group.members.flatMap(({ former }) =>
      former ? [[former.id, previous.includes(former) ? moved(former) : former] as const] : [],
    );
    await this.queue.noteThere(this.kind, waitingIds(group.members), new Map(formers));
    const sent = group.members.map(one => [one.id, one.sent.map(event => event && moved(event))] as const);
    await this.queue.noteSent(this.kind, new Map(sent));
    this.queue.processQueue();
    return { isSent: false, isPostponed: true };
  }

  private async bringTogether(
    calendars: ReadonlySet<string>,
    members: readonly Member[],
  ): Promise<SendResult<CalendarEvent>> {
    // Without etags the events are read again even where their version is the same, as after a crash that has cost what
    // the server had before.
    await this.services.get(eventManagerKey).change(edit => {
      const here = { sync: false, touch: false } as const;
      for (const { id } of members) edit.saveEvent(id, event => event.copyWith({ etag: '' }), here);
    });
    const families = waitingFamiliesOf(this.services);
    const { merges } = families;
    // What is new since the last time may be known here already: then the calendar is fetched as a whole.
    for (const force of [false, true]) {
      for (const id of calendars) {
        const category = this.services.get(calendarAccountManagerKey).findCalendarCategory(id);
        const sync = this.services.get(accountSyncKey);
        const isFetched = category && (await sync.pullCategoryEvents(category, { force }));
        if (category && !isFetched) throw new HttpError('closed', 'The calendar could not be fetched');
      }
      if (families.merges !== merges) break;
    }
    families.gone.clear();
    if (families.merges === merges || ++this.losses >= mostLosses)
      return { isSent: false, text: '这个日程一直有改动，稍后自动重试' };
    this.queue.processQueue();
    return { isSent: false, isPostponed: true };
  }
}

/** Finds where an event comes from that has left a series: it takes along all that others have written there. */
function originOf<Open extends OpenGroup>(
  wanted: readonly CalendarEvent[],
  others: readonly ReadGroup<Open>[],
): Origin<Open> | null {
  const whole = wanted.find(isWhole);
  if (!whole) return null;
  for (const { open, there } of others) {
    const event =
      there.find(({ id }) => id === whole.id) ??
      there.find(one => isWhole(one) && familyOf(one.id) === familyOf(whole.id));
    if (open && event) return { open, event, there };
  }
  return null;
}

function asKnown(
  expander: RecurrenceExpander,
  read: readonly CalendarEvent[],
  known: readonly CalendarEvent[],
): ReadonlyMap<string, CalendarEvent> {
  const pairs = readAgain(expander, read, known);
  return new Map(
    pairs.flatMap(one => (one.known ? [[one.known.id, withServerFields(one.known, one.read)]] : [])),
  );
}

/** An event of the group of which nobody knows what the server had before, as after a crash. */
function unknownOf({ members }: Group): CalendarEvent | undefined {
  const unknown = members.flatMap(({ mine, former, sent }) =>
    mine && !former && sent.length === 0 ? mine : [],
  );
  // An event without a uid has left a series, and still has the name that it had there.
  return unknown.find(event => isWhole(event) && event.icsUid !== '' && event.remoteId !== '');
}

function waitingIds(members: readonly Member[]): readonly string[] {
  return members.filter(({ isWaiting }) => isWaiting).map(({ id }) => id);
}
