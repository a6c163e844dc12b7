import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { defaultReminders } from '../../events/operations/default_reminders.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import { mergeFamily } from './merge_family.ts';
import { type MergedEvent, mergedEventsOf } from './merged_events.ts';
import { RefusedChanges } from './refused_changes.ts';

/** Events by the key of their family: a series and its changed days are one. */
export type Families = ReadonlyMap<string, readonly CalendarEvent[]>;

/** What a server has said since. */
export interface FetchedEvents {
  /** New and changed ones, with their names at the server. */
  readonly found: Families;
  /** What the server does not have any more. */
  readonly gone: Iterable<string>;
}

/** How a server names its events. */
interface AskedPlace {
  readonly category: CalendarCategory;
  /** Equal for all ways to write a remote id, which here is without its mark of a part. */
  readonly nameOf: (remoteId: string) => string;
  readonly familyOf: (event: CalendarEvent) => string;
  readonly dayOf: (event: CalendarEvent) => string;
  readonly settle?: (fetched: CalendarEvent, known: CalendarEvent) => CalendarEvent;
}

interface Unsent {
  readonly names: ReadonlySet<string>;
  readonly uids: ReadonlySet<string>;
}

/** The events of a calendar as they were when its server was asked for them, and what becomes of them by its answer. */
export class AskedEvents {
  private constructor(
    private readonly services: Services,
    private readonly place: AskedPlace,
    readonly before: Families,
    /** It may have arrived since, and the answer is older. */
    private readonly unsentBefore: Unsent,
  ) {}

  static async note(services: Services, place: AskedPlace): Promise<AskedEvents> {
    await services.get(eventManagerKey).whenLoaded();
    await services.get(syncQueueManagerKey).whenLoaded();
    const unsent = unsentIn(services, place, refusedBy(services));
    return new AskedEvents(services, place, await storedFamilies(services, place), unsent);
  }

  /** How many events have come, and whether some were left for the next time. Null: nobody wants them any more. */
  async store(
    { found, gone }: FetchedEvents,
    shouldStop: () => boolean,
  ): Promise<{ readonly count: number; readonly isWhole: boolean } | null> {
    const { services, place } = this;
    const { category } = place;
    const merged = mergedEventsOf(services);
    const refused = refusedBy(services);
    const result = await services.get(eventManagerKey).change(async edit => {
      const now = await storedFamilies(services, place);
      const isFree = this.freeFamilies(now, refused);
      const unnamed = new Set(refused.unnamedIds.map(id => partName(place, id)));
      const needs = {
        ...place,
        refused,
        newEvent: merged.newEventsOf(category),
        usualReminders: (allDay: boolean) => defaultReminders(services.get(appSettingsKey), allDay),
        isKnownOtherwise: ({ remoteId }: CalendarEvent) => unnamed.has(partName(place, remoteId)),
      };
      const saved: MergedEvent[] = [];
      const deletedIds: string[] = [];
      let isWhole = true;
      const take = ([key, events]: readonly [string, readonly CalendarEvent[]]) => {
        if (!isFree(key, events)) {
          isWhole = false;
          return;
        }
        const stored = [...(now.get(key) ?? []), ...this.unnamedDays(events, refused)];
        const changes = mergeFamily(category, stored, events, needs);
        saved.push(...changes.saved);
        deletedIds.push(...changes.deletedIds);
      };
      await inTurns(found, take);
      for (const key of gone) take([key, []]);
      if (shouldStop()) return null;
      await merged.store(edit, category, { saved, deletedIds });
      return { count: saved.length, isWhole };
    });
    if (result) await refused.note();
    return result;
  }

  /** Of these series, made here and refused. */
  private unnamedDays(events: readonly CalendarEvent[], refused: RefusedChanges): readonly CalendarEvent[] {
    const uids = new Set(events.map(({ icsUid }) => icsUid));
    const stored = this.services.get(eventManagerKey).eventsOfCategory(this.place.category.id);
    return stored.filter(
      ({ id, icsUid, recurrenceId, remoteId }) =>
        remoteId === '' && recurrenceId !== '' && uids.has(icsUid) && refused.has(id),
    );
  }

  /**
   * Tells which families may be taken over as they were fetched: nothing in them was changed here since the server was
   * asked, and nothing waits to be sent. What is new, or comes from another calendar, may be there already under a name
   * that is not known here: only its uid tells.
   */
  private freeFamilies(now: Families, refused: RefusedChanges) {
    const { services, place, before, unsentBefore } = this;
    const queue = services.get(syncQueueManagerKey);
    const unsent = unsentIn(services, place, refused);
    const isOneOf = (values: readonly string[], name: keyof Unsent) =>
      values.some(value => unsentBefore[name].has(value) || unsent[name].has(value));
    const isWaiting = (id: string) => queue.isWaiting('event', id) && !refused.has(id);
    return (key: string, found: readonly CalendarEvent[]) => {
      const known = before.get(key) ?? [];
      const current = now.get(key) ?? [];
      const isUnchanged =
        known.length === current.length && known.every((event, at) => event === current[at]);
      const names = [...current, ...found].map(({ remoteId }) => nameOfWhole(place, remoteId));
      // A day that was changed here may know its series by the id that it has here.
      const uids = [...current, ...found].map(({ icsUid }) => icsUid).concat(current.map(({ id }) => id));
      return isUnchanged && !isOneOf(names, 'names') && !isOneOf(uids, 'uids') && !uids.some(isWaiting);
    };
  }
}

/** Days of a rule that the app cannot hold are worked out only some years ahead: more of them come as time goes by. */
export function mayGoOn(family: readonly CalendarEvent[] = [], today: DateTime): boolean {
  const days = family.filter(({ recurrenceId }) => recurrenceId !== '');
  const isSeriesThere = days.length < family.length;
  return days.length > 0 && (!isSeriesThere || days.some(({ start }) => start?.isAfter(today)));
}

function refusedBy(services: Services): RefusedChanges {
  return new RefusedChanges(services.get(syncQueueManagerKey));
}

/** What was put into another calendar still lies in this one until it is sent. */
function unsentIn(services: Services, place: AskedPlace, refused: RefusedChanges): Unsent {
  const { id: categoryId, accountId } = place.category;
  const queue = services.get(syncQueueManagerKey);
  const account = services.get(calendarAccountManagerKey).findAccount(accountId);
  const ids = new Set(account?.calendars.map(({ id }) => id));
  const waiting = queue.waiting.filter(
    ({ categoryId, entityId }) => ids.has(categoryId) && !refused.has(entityId),
  );
  const names = waiting.flatMap(({ remoteId, firstCreate }) => [remoteId || [], firstCreate ?? []].flat());
  const events = services.get(eventManagerKey).eventsOfCategory(categoryId);
  const unsent = events.filter(
    ({ id, remoteId }) => !refused.has(id) && (!remoteId || queue.isWaiting('event', id)),
  );
  return {
    names: new Set(names.map(name => nameOfWhole(place, name))),
    uids: new Set(unsent.map(({ id, icsUid }) => icsUid || id)),
  };
}

function nameOfWhole({ nameOf }: AskedPlace, remoteId: string): string {
  return nameOf(stripComponentMarker(remoteId));
}

function partName(place: AskedPlace, remoteId: string): string {
  return nameOfWhole(place, remoteId) + remoteId.slice(stripComponentMarker(remoteId).length);
}

async function storedFamilies(services: Services, { category, familyOf }: AskedPlace): Promise<Families> {
  const events = services.get(eventManagerKey).eventsOfCategory(category.id);
  return familiesOf(events, familyOf);
}

/** Without those that their server has never named. */
export async function familiesOf(
  events: readonly CalendarEvent[],
  familyOf: AskedPlace['familyOf'],
): Promise<Families> {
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
