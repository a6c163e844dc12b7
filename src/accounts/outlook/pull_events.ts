import { deviceKey } from '../../app_state/device_services.ts';
import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { AskedEvents, type EventsByFamily } from '../sync/asked_events.ts';
import { formerEvents } from '../sync/families.ts';
import { originalDayOf } from '../sync/file_events.ts';
import type { SyncRun } from '../sync/outside_client.ts';
import { firstReminderMinutes } from './event_body.ts';
import {
  calendarPath,
  fetchOutlookChanges,
  type OutlookChanges,
  outlookSyncWindow,
  outlookSyncWindowKey,
} from './fetch_outlook_changes.ts';
import { Graph } from './graph.ts';
import { dayFromGraph, eventFromGraph, isSeries, uidFromGraph } from './graph_event.ts';
import { withRingingMinutes } from './reminder_view.ts';
import { ruleFromGraph } from './repeat_pattern.ts';

interface Pull {
  readonly category: CalendarCategory;
  readonly account: CalendarAccount;
  readonly run: SyncRun;
}

/**
 * Stands in the ctag of a calendar before the months that were asked about and the place where the next changes begin.
 */
const cursorMark = 'cvcal-view|';

/** Brings the events of a calendar in step with Outlook. */
export async function syncOutlookCategory(services: Services, pull: Pull): Promise<boolean> {
  const { category, account, run } = pull;
  const asked = await AskedEvents.note(services, {
    category,
    familyOf: ({ icsUid }) => icsUid,
    dayOf: originalDayOf,
    settle: withHeldByApp,
  });
  // There is also a series that was deleted here, while Outlook has yet to hear of that: somebody may have cancelled a
  // day of it.
  const series = [...formerEvents(services, category.id).values()].filter(({ recurrence }) => recurrence);
  const known = [...series, ...[...asked.before.values()].flat()];
  const before = new Map(known.map(event => [event.remoteId, event]));
  const graph = new Graph(services, account);
  const window = outlookSyncWindow(services.get(deviceKey).clock.instant);
  const mark = `${cursorMark}${outlookSyncWindowKey(window)}|`;
  const { ctag } = category;
  const cursor = ctag?.startsWith(mark) ? ctag.slice(mark.length) : '';
  const fetched = await fetchOutlookChanges(graph, calendarPath(category.id), before, { cursor, window });
  const items = await withRingingMinutes(graph, [...fetched.found.values()]);
  const formers = formerEvents(services, category.id);
  const found = familiesOf(category.id, items, { before: asked.before, fetched, formers });
  const gone = [...asked.before].flatMap(([uid, events]) =>
    !found.has(uid) && isGone(events, fetched) ? uid : [],
  );
  const merged = await asked.store({ found, gone }, run.shouldStop);
  if (!merged || run.shouldStop()) return false;
  const next = mark + fetched.cursor;
  // With the old cursor, Outlook tells again what was left.
  if (next !== ctag && merged.isWhole) await storeCursor(services, pull, next);
  return true;
}

interface Known {
  readonly before: EventsByFamily;
  readonly fetched: OutlookChanges;
  /** The events as Outlook had them last: it does not have what the user has changed since. */
  readonly formers: ReadonlyMap<string, CalendarEvent>;
}

/** What Outlook says of each event alone, with what has stayed as it was of the same series. */
function familiesOf(
  categoryId: string,
  items: readonly JsonObject[],
  { before, fetched, formers }: Known,
): EventsByFamily {
  const stored = [...before.values()].flat();
  const known = new Map(stored.map(event => [event.remoteId, event]));
  const series = new Map<string, CalendarEvent>();
  const families = new Map<string, CalendarEvent[]>();
  const add = (event: CalendarEvent) => {
    const family = families.get(event.icsUid);
    if (family) family.push(event);
    else families.set(event.icsUid, [event]);
  };
  for (const item of items) {
    const id = textForm(item.id) ?? '';
    const whole = series.get(textForm(item.seriesMasterId) ?? '') ?? null;
    // A series shows its usual days itself.
    if (item.type === 'occurrence' && whole?.recurrence !== null) continue;
    const { icsUid = '', recurrenceId = '' } = known.get(id) ?? {};
    const isHeld = !isSeries(item) || ruleFromGraph(item.recurrence) !== null;
    // By its id the next fetch finds a series that the app has no rule for.
    const uid = isHeld ? (recurrenceId === '' && icsUid) || uidFromGraph(item) : id;
    const empty = new CalendarEvent({ categoryId, icsUid: uid });
    const event = whole
      ? dayFromGraph(new CalendarEvent({ categoryId }), item, whole)
      : eventFromGraph(empty, isHeld ? item : { ...item, type: 'singleInstance' });
    if (!event) console.warn('[Outlook] an event cannot be read');
    else if (isSeries(item)) series.set(id, event);
    if (event && isHeld) add(event);
  }
  for (const [uid, events] of before) {
    const left = events.filter(({ remoteId }) => !fetched.found.has(remoteId) && !fetched.gone.has(remoteId));
    const hasChanged = families.has(uid) || (left.length < events.length && !isGone(events, fetched));
    if (hasChanged) for (const event of left.flatMap(({ id }) => formers.get(id) ?? [])) add(event);
  }
  return families;
}

/** Whether a family is gone. The days of a series go with it. */
function isGone(events: readonly CalendarEvent[], { gone }: OutlookChanges): boolean {
  const isWholeGone = events.some(({ remoteId, recurrenceId }) => recurrenceId === '' && gone.has(remoteId));
  return isWholeGone || events.every(({ remoteId }) => gone.has(remoteId));
}

/** What Outlook says, completed by what it cannot hold, such as a second reminder. */
function withHeldByApp(fetched: CalendarEvent, known: CalendarEvent): CalendarEvent {
  const isHeld = firstReminderMinutes(known) === firstReminderMinutes(fetched);
  return isHeld ? fetched.copyWith({ reminders: known.reminders }) : fetched;
}

function storeCursor(services: Services, { account, category }: Pull, ctag: string): Promise<void> {
  return services.get(calendarAccountManagerKey).updateAccount(account.id, current =>
    current.copyWith({
      calendars: current.calendars.map(calendar =>
        calendar.id === category.id ? calendar.copyWith({ ctag }) : calendar,
      ),
    }),
  );
}
