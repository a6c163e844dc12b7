import type { Services } from '../../app_state/services.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import type { EventEdit } from '../../events/store/event_edit.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { withCalendarReminders } from './calendar_reminders.ts';
import { changesFromServer } from './changes_from_server.ts';
import { Families, type Family } from './families.ts';
import { type MergedEvent, mergedEventsOf } from './merged_events.ts';
import { waitingFamiliesOf } from './waiting_families.ts';

/** Events by the key of their family: a series and its changed days are one. */
export type EventsByFamily = ReadonlyMap<string, readonly CalendarEvent[]>;

/** What a server has said since it was asked for its events. */
export interface FetchedEvents {
  /** New and changed events, with their names at the server. */
  readonly found: EventsByFamily;
  /** The keys of families that the server does not have any more. */
  readonly gone: Iterable<string>;
}

/** A calendar, and how its server names the events in it. */
interface AskedPlace {
  readonly category: CalendarCategory;
  readonly familyOf: (event: CalendarEvent) => string;
  readonly dayOf: (event: CalendarEvent) => string;
  readonly settle?: (fetched: CalendarEvent, known: CalendarEvent) => CalendarEvent;
}

interface TakenFamilies {
  has(events: readonly CalendarEvent[]): boolean;
  /** To be done once the events are stored. */
  readonly steps: readonly (() => Promise<void>)[];
  /** Whether all was taken. If not, some events were left for the next time. */
  readonly isWhole: boolean;
}

/** The events of a calendar as they were when its server was asked for them, and what becomes of them by its answer. */
export class AskedEvents {
  private constructor(
    private readonly services: Services,
    private readonly place: AskedPlace,
    readonly before: EventsByFamily,
    private readonly writesBefore: number,
  ) {}

  static async note(services: Services, place: AskedPlace): Promise<AskedEvents> {
    await services.get(eventManagerKey).whenLoaded();
    await services.get(syncQueueManagerKey).whenLoaded();
    const { writes, unfinished } = waitingFamiliesOf(services);
    unfinished.delete(place.category.id);
    return new AskedEvents(services, place, await storedFamilies(services, place), writes);
  }

  /**
   * Stores an answer. Gives how many events have come, and whether some were left for the next time. Null: nobody wants
   * them any more.
   */
  async store(
    { found, gone }: FetchedEvents,
    shouldStop: () => boolean,
  ): Promise<{ readonly count: number; readonly isWhole: boolean } | null> {
    const { services, place } = this;
    const { category } = place;
    const merged = mergedEventsOf(services);
    const steps: (() => Promise<void>)[] = [];
    const result = await services.get(eventManagerKey).change(async edit => {
      const now = await storedFamilies(services, place);
      const needs = { ...place, newEvent: merged.newEventsOf(category) };
      const saved: MergedEvent[] = [];
      const deletedIds: string[] = [];
      const waiting = await this.takeWaiting(edit, found, needs.newEvent);
      let { isWhole } = waiting;
      const take = ([key, events]: readonly [string, readonly CalendarEvent[]]) => {
        const stored = now.get(key) ?? [];
        if (waiting.has([...events, ...stored])) return;
        if (!this.isFree(key, stored)) {
          isWhole = false;
          return;
        }
        const changes = changesFromServer(
          stored,
          withCalendarReminders(services, category.id, events),
          needs,
        );
        saved.push(...changes.saved);
        deletedIds.push(...changes.deletedIds);
      };
      await inTurns(found, take);
      for (const key of gone) take([key, []]);
      if (shouldStop()) return null;
      await merged.store(edit, category, { saved, deletedIds });
      steps.push(...waiting.steps);
      return { count: saved.length + waiting.steps.length, isWhole };
    });
    for (const step of steps) await step();
    if (result?.isWhole === false) waitingFamiliesOf(services).unfinished.add(category.id);
    return result;
  }

  /** Brings what waits to be sent together with what has changed there. */
  private async takeWaiting(
    edit: EventEdit,
    found: EventsByFamily,
    newEvent: (fetched: CalendarEvent) => CalendarEvent,
  ): Promise<TakenFamilies> {
    const { services, place } = this;
    const { id: categoryId, accountId } = place.category;
    const waiting = waitingFamiliesOf(services);
    const families = new Families(services, new Set([categoryId]));
    const account = services.get(calendarAccountManagerKey).findAccount(accountId);
    // An event that waits in another calendar may have been put into this one by somebody else: its sender will follow
    // it.
    const all = new Families(services, new Set(account?.calendars.map(({ id }) => id)));
    const has = (events: readonly CalendarEvent[]) => all.of(events).isWaiting;
    const met = new Map<Family, CalendarEvent[]>();
    const take = (family: Family, events: readonly CalendarEvent[]) => {
      if (family.isWaiting) met.set(family, [...(met.get(family) ?? []), ...events]);
    };
    await inTurns(found.values(), events => take(families.of(events), events));
    for (const uid of waiting.gone) take(families.ofName(uid), []);
    // What was sent meanwhile is newer than this answer.
    if (waiting.underWay > 0 || waiting.writes !== this.writesBefore)
      return { has, steps: [], isWhole: met.size === 0 };
    const isReplaced = (event: CalendarEvent) =>
      event.categoryId === categoryId && found.has(place.familyOf(event));
    let isWhole = true;
    const steps = [...met].flatMap(([family, events]) => {
      const read = withCalendarReminders(services, categoryId, events);
      const fetched = { ...place, found: read, isReplaced, newEvent };
      if (waiting.hasNews(family, fetched)) return waiting.merge(edit, family, fetched);
      // Where sending has broken off, it goes on by itself.
      isWhole &&= family.members.every(({ sent }) => sent.length === 0);
      return [];
    });
    return { has, steps, isWhole };
  }

  /**
   * Whether a family may be taken over as it was fetched: nothing was changed here or sent since the server was asked.
   */
  private isFree(key: string, now: readonly CalendarEvent[]): boolean {
    const known = this.before.get(key) ?? [];
    const isUnchanged = known.length === now.length && known.every((event, at) => event === now[at]);
    const isNew = known.length === 0 && waitingFamiliesOf(this.services).writes !== this.writesBefore;
    return isUnchanged && !isNew;
  }
}

/**
 * Whether more days may come by themselves: those of a rule that the app cannot hold are worked out only some years
 * ahead.
 */
export function mayGoOn(family: readonly CalendarEvent[] = [], today: DateTime): boolean {
  const days = family.filter(({ recurrenceId }) => recurrenceId !== '');
  const isSeriesThere = days.length < family.length;
  return days.length > 0 && (!isSeriesThere || days.some(({ start }) => start?.isAfter(today)));
}

async function storedFamilies(
  services: Services,
  { category, familyOf }: AskedPlace,
): Promise<EventsByFamily> {
  const events = services.get(eventManagerKey).eventsOfCategory(category.id);
  return familiesOf(events, familyOf);
}

/** Sorts events into families. Those that their server has never named are left out. */
export async function familiesOf(
  events: readonly CalendarEvent[],
  familyOf: AskedPlace['familyOf'],
): Promise<EventsByFamily> {
  const families = new Map<string, CalendarEvent[]>();
  await inTurns(events, event => {
    if (event.remoteId === '') return;
    const key = familyOf(event);
    const family = families.get(key);
    if (family) family.push(event);
    else families.set(key, [event]);
  });
  return families;
}
