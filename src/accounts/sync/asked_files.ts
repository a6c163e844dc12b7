import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import { defaultReminders } from '../../form_parts/reminders/default_reminders.ts';
import { type CalendarFile, mergeFile } from './merge_file.ts';
import { type MergedEvent, mergedEventsOf } from './merged_events.ts';

/** Stored events by the key of their file: a series and its changed days lie in one. */
export type EventFiles = ReadonlyMap<string, readonly CalendarEvent[]>;

/** By the keys of the files. */
export interface FileChanges {
  /** New and changed ones. */
  readonly files: ReadonlyMap<string, CalendarFile>;
  /** What the server does not have any more. */
  readonly gone: ReadonlySet<string>;
}

interface FilePlace {
  readonly category: CalendarCategory;
  /** Equal for all ways to write the address of one file. */
  readonly keyOf: (href: string) => string;
}

/** The events of a calendar as they were when its server was asked for them, and what becomes of them by its answer. */
export class AskedFiles {
  private constructor(
    private readonly services: Services,
    private readonly place: FilePlace,
    readonly before: EventFiles,
    /** It may have arrived since, and the answer is older. */
    private readonly unsentBefore: ReadonlySet<string>,
  ) {}

  static async note(services: Services, place: FilePlace): Promise<AskedFiles> {
    await services.get(eventManagerKey).whenLoaded();
    await services.get(syncQueueManagerKey).whenLoaded();
    return new AskedFiles(services, place, await storedFiles(services, place), unsentFiles(services, place));
  }

  /** How many events have come. Null: nobody wants them any more. */
  store({ files, gone }: FileChanges, shouldStop: () => boolean): Promise<number | null> {
    const { services, place } = this;
    const { category } = place;
    const merged = mergedEventsOf(services);
    const usualReminders = (allDay: boolean) => defaultReminders(services.get(appSettingsKey), allDay);
    return services.get(eventManagerKey).change(async edit => {
      const now = await storedFiles(services, place);
      const isFree = this.freeFiles(now);
      const newEvent = merged.newEventsOf(category);
      const saved: MergedEvent[] = [];
      const deletedIds: string[] = [];
      await inTurns(files, ([key, file]) => {
        if (!isFree(key, file.events)) return;
        const changes = mergeFile(category, now.get(key) ?? [], file, { newEvent, usualReminders });
        saved.push(...changes.saved);
        deletedIds.push(...changes.deletedIds);
      });
      for (const key of gone) if (isFree(key)) deletedIds.push(...(now.get(key) ?? []).map(({ id }) => id));
      if (shouldStop()) return null;
      await merged.store(edit, category, { saved, deletedIds });
      return saved.length;
    });
  }

  /**
   * Tells which files may be taken over as they were fetched: nothing in them was changed here since the server was asked,
   * and nothing waits to be sent. What is new, or comes from another calendar, may be there already under an address that
   * is not known here: only its uid tells.
   */
  private freeFiles(now: EventFiles): (key: string, fetched?: readonly CalendarEvent[]) => boolean {
    const { services, place, before, unsentBefore } = this;
    const queue = services.get(syncQueueManagerKey);
    const stored = services.get(eventManagerKey).eventsOfCategory(place.category.id);
    const unsent = new Set([...unsentBefore, ...unsentFiles(services, place)]);
    const isUnsent = ({ id, remoteId }: CalendarEvent) => !remoteId || queue.isWaiting('event', id);
    const unsentUids = new Set(stored.filter(isUnsent).map(({ id, icsUid }) => icsUid || id));
    const isOnItsWay = ({ icsUid }: CalendarEvent) =>
      unsentUids.has(icsUid) || queue.isWaiting('event', icsUid);
    return (key, fetched = []) => {
      const known = before.get(key) ?? [];
      const current = now.get(key) ?? [];
      const isUnchanged =
        known.length === current.length && known.every((event, at) => event === current[at]);
      const isWaiting = unsent.has(key) || current.some(({ id }) => queue.isWaiting('event', id));
      return isUnchanged && !isWaiting && !fetched.some(isOnItsWay);
    };
  }
}

/** What was put into another calendar still lies in this one until it is sent. */
function unsentFiles(services: Services, { category, keyOf }: FilePlace): ReadonlySet<string> {
  const queue = services.get(syncQueueManagerKey);
  const account = services.get(calendarAccountManagerKey).findAccount(category.accountId);
  const waiting = account?.calendars.flatMap(({ id }) => queue.waitingRemoteIds(id)) ?? [];
  return new Set(waiting.map(remoteId => keyOf(stripComponentMarker(remoteId))));
}

async function storedFiles(services: Services, { category, keyOf }: FilePlace): Promise<EventFiles> {
  const files = new Map<string, CalendarEvent[]>();
  await inTurns(services.get(eventManagerKey).eventsOfCategory(category.id), event => {
    if (event.remoteId === '') return;
    const key = keyOf(stripComponentMarker(event.remoteId));
    const file = files.get(key);
    if (file) file.push(event);
    else files.set(key, [event]);
  });
  return files;
}
