import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import { recurrenceExpanderKey } from '../../calendar_core/recurrence/recurrence_expander.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import { defaultReminders } from '../../form_parts/reminders/default_reminders.ts';
import { type MergedEvent, mergedEventsKey } from '../sync/merged_events.ts';
import type { SyncRun } from '../sync/outside_client.ts';
import { addressKey, calendarAddress, isInOtherCalendar, isSameServer } from './addresses.ts';
import { isServerError } from './ask_server.ts';
import type { CalDavHttp } from './caldav_http.ts';
import { type EventFiles, type FetchedChanges, fetchChanges } from './fetch_changes.ts';
import { mergeFile } from './merge_file.ts';

interface Pull {
  readonly category: CalendarCategory;
  readonly account: CalendarAccount;
  readonly run: SyncRun;
}

/** Brings the events of a calendar in step with its server. False when something is still to be fetched. */
export async function syncCalDavCategory(services: Services, http: CalDavHttp, pull: Pull): Promise<boolean> {
  const { category, account, run } = pull;
  const { shouldStop } = run;
  const events = services.get(eventManagerKey);
  await events.whenLoaded();
  await services.get(syncQueueManagerKey).whenLoaded();
  const address = calendarAddress(account, category);
  const before = await filesOf(events.eventsOfCategory(category.id), address);
  const unsentBefore = unsentFiles(services, category, address);
  try {
    const fetched = await fetchChanges({ http, account, address }, before, {
      today: services.get(deviceKey).clock.today,
      expander: services.get(recurrenceExpanderKey),
      isFull: run.force === true,
      isElsewhere: url => isInOtherCalendar(account, category, url),
      shouldStop,
    });
    const landed = await storeChanges(services, pull, { before, unsentBefore }, fetched);
    if (landed === null) return false;
    return fetched.isComplete && (fetched.missing === 0 || before.size + landed > 0);
  } catch (error) {
    if (!isServerError(error)) throw error;
    console.warn(`requestEventList 失败，保留本地事件并等待下次重试: ${error}`);
    return false;
  }
}

/** What was here when the server was asked. */
interface AskedState {
  readonly before: EventFiles;
  /** It may have arrived since, and the server's answer is older. */
  readonly unsentBefore: ReadonlySet<string>;
}

/** How many events have come. Null: nobody wants them any more. */
async function storeChanges(
  services: Services,
  { category, account, run }: Pull,
  asked: AskedState,
  { files, gone }: FetchedChanges,
): Promise<number | null> {
  const events = services.get(eventManagerKey);
  const merged = services.get(mergedEventsKey);
  const usualReminders = (allDay: boolean) => defaultReminders(services.get(appSettingsKey), allDay);
  const address = calendarAddress(account, category);
  return events.change(async edit => {
    const now = await filesOf(events.eventsOfCategory(category.id), address);
    const isFree = freeFiles(services, category, address, { ...asked, now });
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
    const current = services.get(calendarAccountManagerKey).findAccount(account.id);
    if (run.shouldStop() || (current && !isSameServer(current, account))) return null;
    await merged.store(edit, category, { saved, deletedIds });
    return saved.length;
  });
}

/**
 * Tells which files may be taken over as they were fetched: nothing in them was changed here since the server was asked,
 * and nothing waits to be sent. What is new, or comes from another calendar, may be there already under an address that is
 * not known here: only its uid tells.
 */
function freeFiles(
  services: Services,
  category: CalendarCategory,
  address: string,
  { before, unsentBefore, now }: AskedState & { readonly now: EventFiles },
): (key: string, fetched?: readonly CalendarEvent[]) => boolean {
  const queue = services.get(syncQueueManagerKey);
  const stored = services.get(eventManagerKey).eventsOfCategory(category.id);
  const unsent = new Set([...unsentBefore, ...unsentFiles(services, category, address)]);
  const isUnsent = ({ id, remoteId }: CalendarEvent) => !remoteId || queue.isWaiting('event', id);
  const unsentUids = new Set(stored.filter(isUnsent).map(({ id, icsUid }) => icsUid || id));
  const isOnItsWay = ({ icsUid }: CalendarEvent) =>
    unsentUids.has(icsUid) || queue.isWaiting('event', icsUid);
  return (key, fetched = []) => {
    const known = before.get(key) ?? [];
    const current = now.get(key) ?? [];
    const isUnchanged = known.length === current.length && known.every((event, at) => event === current[at]);
    const isWaiting = unsent.has(key) || current.some(({ id }) => queue.isWaiting('event', id));
    return isUnchanged && !isWaiting && !fetched.some(isOnItsWay);
  };
}

/** What was put into another calendar still lies in this one until it is sent. */
function unsentFiles(
  services: Services,
  { accountId }: CalendarCategory,
  address: string,
): ReadonlySet<string> {
  const queue = services.get(syncQueueManagerKey);
  const calendars = services.get(calendarAccountManagerKey).findAccount(accountId)?.calendars ?? [];
  const waiting = calendars.flatMap(({ id }) => queue.waitingRemoteIds(id));
  return new Set(waiting.map(remoteId => fileKey(remoteId, address)));
}

async function filesOf(events: readonly CalendarEvent[], address: string): Promise<EventFiles> {
  const files = new Map<string, CalendarEvent[]>();
  await inTurns(events, event => {
    if (event.remoteId === '') return;
    const key = fileKey(event.remoteId, address);
    const file = files.get(key);
    if (file) file.push(event);
    else files.set(key, [event]);
  });
  return files;
}

function fileKey(remoteId: string, address: string): string {
  return addressKey(stripComponentMarker(remoteId), address);
}
