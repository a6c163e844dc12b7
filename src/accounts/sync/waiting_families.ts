import { ServiceKey, type Services } from '../../app_state/services.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { mergeFamily } from '../../events/cloud/merge_family.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { inStep } from '../../events/model/sync_record.ts';
import { editedFields } from '../../events/operations/edited_fields.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { isRescheduled } from '../../events/series/schedule_changes.ts';
import type { EventEdit } from '../../events/store/event_edit.ts';
import { isSameInFile } from '../../exchange/ics/edit/write_event.ts';
import { eventKindOf, type Family, type Member, uidOf } from './families.ts';
import { keepDeletedEvent } from './keep_unsent_events.ts';
import { readAgain } from './read_again.ts';
import { withServerFields } from './with_server_fields.ts';

interface FetchedFamily {
  /** Whether its server forgets the changed days of a series that gets other times. */
  readonly forgetsDays?: boolean | undefined;
  readonly found: readonly CalendarEvent[];
  /** Whether what the server had of an event before is replaced by what was found. */
  readonly isReplaced: (former: CalendarEvent) => boolean;
  readonly newEvent: (fetched: CalendarEvent) => CalendarEvent;
  /** What the server says, with what it has no words for. */
  readonly settle?: ((fetched: CalendarEvent, known: CalendarEvent) => CalendarEvent) | undefined;
}

/** Brings together what waits to be sent to a linked calendar and what others have changed there. */
export class WaitingFamilies {
  /** The uids of files that no calendar of their account has any more. */
  readonly gone = new Set<string>();
  /** Rises with each request that changes something: an answer may be older. */
  writes = 0;
  /** Rises with each family that was brought together. */
  merges = 0;

  constructor(private readonly services: Services) {}

  /** What it gives is to be done once the change is stored. */
  merge(edit: EventEdit, { members }: Family, fetched: FetchedFamily): () => Promise<void> {
    const { services } = this;
    const needs = seriesNeedsOf(services);
    const mine = members.flatMap(one => one.mine ?? []);
    const theirs = this.theirsOf(members, fetched);
    const previous = previousOf(members, theirs, fetched.forgetsDays === true);
    const { events, left } = mergeFamily(needs, { mine, theirs, previous });
    const there = new Map(theirs.map(event => [event.id, event]));
    for (const event of events) {
      const known = there.get(event.id);
      const isSent = known && isSameInFile(event, known) && placeOf(event) === placeOf(known);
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
      const ids = new Set([...members, ...theirs].map(({ id }) => id));
      const versions = [...ids].map(id => ({
        id,
        theirs: there.get(id) ?? null,
        remoteId: there.get(id)?.remoteId ?? '',
      }));
      const queue = services.get(syncQueueManagerKey);
      const isLeft = new Set(
        mine
          .filter(
            event => !events.includes(event) && isKept(event) && !events.some(({ id }) => id === event.id),
          )
          .map(({ id }) => id),
      );
      await queue.noteThere(
        eventKindOf(queue),
        versions.filter(({ id }) => !isLeft.has(id)),
      );
      for (const event of left) {
        const isWithSeries = event.recurrenceId !== '' && leftUids.has(uidOf(event));
        if (!isWithSeries) await keepDeletedEvent(services, event);
      }
    };
  }

  private theirsOf(
    members: readonly Member[],
    { found, isReplaced, newEvent, settle }: FetchedFamily,
  ): readonly CalendarEvent[] {
    const isGone = (event: CalendarEvent) => isReplaced(event) || this.gone.has(uidOf(event));
    const unchanged = members.flatMap(({ former }) => (former && !isGone(former) ? former : []));
    // What has arrived without an answer has no former state.
    const known = members.flatMap(({ former, sent, mine }) => former ?? sent ?? mine ?? []);
    const { expander } = seriesNeedsOf(this.services);
    const read = readAgain(expander, found, known).map(one =>
      withServerFields(
        one.known ?? newEvent(one.read),
        one.known && settle ? settle(one.read, one.known) : one.read,
      ),
    );
    return [...unchanged, ...read];
  }
}

/** What the server had when both were last in step. A request without an answer may have arrived since. */
function previousOf(
  members: readonly Member[],
  theirs: readonly CalendarEvent[],
  forgetsDays: boolean,
): readonly CalendarEvent[] {
  const uids = new Set(
    members.flatMap(({ former, sent }) => [former, sent].flatMap(one => (one ? uidOf(one) : []))),
  );
  const arrived = new Set([...uids].filter(uid => hasArrived(members.filter(isIn(uid)), theirs)));
  const isForgotten = (day: CalendarEvent) =>
    members.some(one => {
      const { former, sent } = one;
      const isMoved = former && sent && isWhole(sent) && isRescheduled(former, sent);
      return isMoved && uidOf(sent) === uidOf(day) && hasArrived([one], theirs);
    });
  return members.flatMap(({ id, mine, former, sent }) => {
    const event = former ?? sent;
    const there = theirs.find(one => one.id === id);
    // After a crash nobody knows what it had before: what stands here holds.
    if (!event && mine?.remoteId && there) return there;
    if (forgetsDays && former && !isWhole(former) && !there && isForgotten(former)) return [];
    return (event && sent !== undefined && arrived.has(uidOf(event)) ? sent : former) ?? [];
  });
}

function isWhole({ recurrenceId }: CalendarEvent): boolean {
  return recurrenceId === '';
}

function isIn(uid: string): (member: Member) => boolean {
  return ({ former, sent }) => [former, sent].some(event => event && uidOf(event) === uid);
}

/** Only where nothing is left of what the request has replaced: a coincidence is no proof. */
function hasArrived(members: readonly Member[], theirs: readonly CalendarEvent[]): boolean {
  return members.every(({ id, former, sent }) => {
    const event = theirs.find(one => one.id === id);
    if (sent === undefined) return true;
    if (!sent || !former || !event) return Boolean(sent) === Boolean(event);
    const replaced = Object.keys(editedFields(former, sent)).filter(name => contents.has(name));
    const stillThere = editedFields(former, event);
    return replaced.every(name => name in stillThere);
  });
}

/** What a server tells of an event. */
const contents: ReadonlySet<string> = new Set([
  ...['title', 'description', 'location', 'start', 'end', 'allDay', 'recurrence', 'exDates', 'reminders'],
]);

/** In which file, and as which of its events. */
function placeOf({ categoryId, icsUid, recurrenceId }: CalendarEvent): string {
  return [categoryId, icsUid, recurrenceId].join(' ');
}

const waitingFamiliesKey = new ServiceKey<WaitingFamilies>('waitingFamilies');

/** One for all accounts, made for the first that needs it. */
export function waitingFamiliesOf(services: Services): WaitingFamilies {
  const known = services.find(waitingFamiliesKey);
  if (known) return known;
  const families = new WaitingFamilies(services);
  services.provide(waitingFamiliesKey, families);
  return families;
}
