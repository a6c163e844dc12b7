import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import { inTurns } from '../../base/async/in_turns.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { mergedEventsOf } from '../sync/merged_events.ts';
import type { SyncRun } from '../sync/outside_client.ts';
import { readGoogleEvents } from './event_from_google.ts';
import type { GoogleRequests } from './google_requests.ts';
import { type GoogleEventsListing, listGoogleEvents } from './list_events.ts';
import { EventMerge, familiesOf } from './merge_events.ts';

interface Pull {
  readonly category: CalendarCategory;
  readonly account: CalendarAccount;
  readonly run: SyncRun;
}

/** Brings the events of a calendar in step with Google. */
export async function syncGoogleCategory(
  services: Services,
  requests: GoogleRequests,
  { category, account, run }: Pull,
): Promise<boolean> {
  const events = services.get(eventManagerKey);
  await events.whenLoaded();
  await services.get(syncQueueManagerKey).whenLoaded();
  const stored = events.eventsOfCategory(category.id);
  const before = familiesOf(stored);
  // An earlier version did not note how a series repeats there.
  const isFull = run.force || stored.some(isUnnoted);
  let listing: GoogleEventsListing;
  try {
    const syncToken = isFull ? null : category.googleSyncToken;
    listing = await listGoogleEvents(requests, account, category.id, {
      syncToken,
      isKnown: isKnownAmong(stored),
    });
  } catch (error) {
    console.error(`Google 日程拉取失败: ${error}`);
    return false;
  }
  const { today } = services.get(deviceKey).clock;
  const { items, timeZone, isFullSync } = listing;
  const fetched = familiesOf(await readGoogleEvents(items, { categoryId: category.id, today, timeZone }));
  // What cannot be read is there all the same.
  const there = items.filter(({ status }) => status !== 'cancelled').map(({ iCalUID }) => iCalUID);
  const listed = new Set<unknown>([...fetched.keys(), ...there]);
  const merge = await events.change(async edit => {
    const merge = new EventMerge(services, category, before);
    await inTurns(fetched, ([uid, found]) => merge.take(uid, found));
    if (isFullSync) for (const uid of before.keys()) if (!listed.has(uid)) merge.take(uid, []);
    if (run.shouldStop()) return null;
    await mergedEventsOf(services).store(edit, category, merge);
    return merge;
  });
  if (!merge || run.shouldStop()) return false;
  await storeState(services, category, {
    googleDefaultReminders: listing.defaultReminders,
    // What was left is told again.
    ...(merge.isWhole && { googleSyncToken: listing.nextSyncToken }),
  });
  return true;
}

async function storeState(
  services: Services,
  { id, accountId }: CalendarCategory,
  state: Pick<CalendarCategory, 'googleDefaultReminders'> &
    Partial<Pick<CalendarCategory, 'googleSyncToken'>>,
): Promise<void> {
  const calendars = services.get(calendarAccountManagerKey);
  const current = calendars.findCalendarCategory(id, accountId);
  if (!current || JSON.stringify(current.copyWith(state)) === JSON.stringify(current)) return;
  await calendars.updateAccount(accountId, account =>
    account.copyWith({
      calendars: account.calendars.map(calendar =>
        calendar.id === id ? calendar.copyWith(state) : calendar,
      ),
    }),
  );
}

function isUnnoted({ remoteId, googleSyncedRecurrenceFingerprint }: CalendarEvent): boolean {
  return remoteId !== '' && googleSyncedRecurrenceFingerprint === null;
}

/** Tells what is stored as it is there, such as what was sent from here. */
function isKnownAmong(stored: readonly CalendarEvent[]): (item: JsonObject) => boolean {
  const etags = new Map(stored.map(({ remoteId, etag }) => [remoteId, etag]));
  return ({ id, etag, status, recurringEventId }) => {
    const known = etags.get(String(id));
    return status === 'cancelled'
      ? known === undefined && !recurringEventId
      : known !== undefined && known === etag;
  };
}
