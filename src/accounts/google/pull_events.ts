import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { recurrenceFingerprint } from '../../events/series/recurrence_fingerprint.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { AskedEvents, familiesOf } from '../sync/asked_events.ts';
import { originalDayOf } from '../sync/file_events.ts';
import type { SyncRun } from '../sync/outside_client.ts';
import { googleUidOf, readGoogleEvents } from './event_from_google.ts';
import { googleReminders } from './google_reminders.ts';
import type { GoogleRequests } from './google_requests.ts';
import { type GoogleEventsListing, listGoogleEvents } from './list_events.ts';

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
  const asked = await AskedEvents.note(services, {
    category,
    familyOf,
    dayOf: originalDayOf,
    settle: (fetched, known) => withHeldByApp(fetched, known, category),
  });
  const stored = services.get(eventManagerKey).eventsOfCategory(category.id);
  // An earlier version did not note how a series repeats at Google.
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
  const found = await familiesOf(
    await readGoogleEvents(items, { categoryId: category.id, today, timeZone }),
    familyOf,
  );
  // An event that cannot be read is there all the same.
  const there = items.filter(({ status }) => status !== 'cancelled').map(googleUidOf);
  const listed = new Set<unknown>([...found.keys(), ...there]);
  const gone = isFullSync ? [...asked.before.keys()].filter(uid => !listed.has(uid)) : [];
  const merged = await asked.store({ found, gone }, run.shouldStop);
  if (!merged || run.shouldStop()) return false;
  await storeState(services, category, {
    googleDefaultReminders: listing.defaultReminders,
    // Without the new token, Google tells again what was left.
    ...(merged.isWhole && { googleSyncToken: listing.nextSyncToken }),
  });
  return true;
}

function familyOf({ icsUid }: CalendarEvent): string {
  return icsUid;
}

/** What Google says, completed by what it cannot hold, such as some reminders. */
function withHeldByApp(
  fetched: CalendarEvent,
  known: CalendarEvent,
  { subscriptionReminderMode }: CalendarCategory,
): CalendarEvent {
  const isHeld = subscriptionReminderMode !== 'cvDefault' && hasSameReminders(known, fetched);
  return fetched.copyWith({
    ...(isHeld && { reminders: known.reminders }),
    ...(recurrenceFingerprint(known) === recurrenceFingerprint(fetched) && { exDates: known.exDates }),
  });
}

function hasSameReminders(known: CalendarEvent, fetched: CalendarEvent): boolean {
  const held = known.reminders && googleReminders(known.reminders);
  return (
    held === undefined ||
    JSON.stringify(held) === JSON.stringify(fetched.reminders && googleReminders(fetched.reminders))
  );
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

/** Tells whether an event is stored as it is there, as where it was sent from here. */
function isKnownAmong(stored: readonly CalendarEvent[]): (item: JsonObject) => boolean {
  const etags = new Map(stored.map(({ remoteId, etag }) => [remoteId, etag]));
  return ({ id, etag, status, recurringEventId }) => {
    const known = etags.get(String(id));
    return status === 'cancelled'
      ? known === undefined && !recurringEventId
      : known !== undefined && known === etag;
  };
}
