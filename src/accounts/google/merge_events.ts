import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { recurrenceFingerprint } from '../../events/series/recurrence_fingerprint.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import { defaultReminders } from '../../form_parts/reminders/default_reminders.ts';
import { subscriptionEventSnapshot } from '../subscriptions/subscription_identity.ts';
import { type Merge, type MergedEvent, mergedEventsOf } from '../sync/merged_events.ts';
import { withServerFields } from '../sync/with_server_fields.ts';
import { googleReminders } from './google_reminders.ts';

/** Events by their uid: a series and its changed days have the same. */
export type Families = ReadonlyMap<string, readonly CalendarEvent[]>;

/**
 * What brings the stored events in step with those of Google. A series and its days are left alone as a whole while
 * something of it waits to be sent, and when something was changed here since Google was asked.
 */
export class EventMerge implements Merge {
  readonly saved: MergedEvent[] = [];
  readonly deletedIds: string[] = [];
  /** False when something was left for the next time. */
  isWhole = true;
  private readonly newEvent;
  private readonly now: Families;
  private readonly unsentUids: ReadonlySet<string>;
  private readonly unsentIds: ReadonlySet<string>;

  constructor(
    private readonly services: Services,
    private readonly category: CalendarCategory,
    /** As they were before Google was asked. */
    private readonly before: Families,
  ) {
    const events = services.get(eventManagerKey).eventsOfCategory(category.id);
    const queue = services.get(syncQueueManagerKey);
    this.newEvent = mergedEventsOf(services).newEventsOf(category);
    this.now = familiesOf(events);
    const unsent = events.filter(({ id, remoteId }) => !remoteId || queue.isWaiting('event', id));
    this.unsentUids = new Set(unsent.map(({ icsUid }) => icsUid));
    // Also of what was deleted here, or put into another calendar.
    const calendars =
      services.get(calendarAccountManagerKey).findAccount(category.accountId)?.calendars ?? [];
    const waiting = calendars.flatMap(({ id }) => queue.waitingRemoteIds(id));
    this.unsentIds = new Set(waiting.map(stripComponentMarker));
  }

  /** All events of one uid; none when Google has them no more. */
  take(uid: string, found: readonly CalendarEvent[]): void {
    if (!this.isFree(uid, found)) {
      this.isWhole = false;
      return;
    }
    const left = [...(this.now.get(uid) ?? [])];
    for (const event of found) {
      const at = left.findIndex(one => dayOf(one) === dayOf(event));
      const [known] = at < 0 ? [] : left.splice(at, 1);
      this.merge(known, event);
    }
    this.deletedIds.push(...left.map(({ id }) => id));
  }

  private merge(known: CalendarEvent | undefined, event: CalendarEvent): void {
    const hasOwnReminders = this.category.subscriptionReminderMode === 'cvDefault';
    const next = withServerFields(
      known ?? this.newEvent(event),
      event.copyWith({
        ...(hasOwnReminders && {
          reminders: defaultReminders(this.services.get(appSettingsKey), event.allDay),
        }),
        // Google cannot hold all that may be set here.
        ...(known && !hasOwnReminders && hasSameReminders(known, event) && { reminders: known.reminders }),
        ...(known &&
          recurrenceFingerprint(known) === recurrenceFingerprint(event) && { exDates: known.exDates }),
      }),
    );
    const isChanged = !known || subscriptionEventSnapshot(known) !== subscriptionEventSnapshot(next);
    if (isChanged || namesOf(known) !== namesOf(next)) this.saved.push({ event: next, isChanged });
  }

  private isFree(uid: string, found: readonly CalendarEvent[]): boolean {
    const known = this.before.get(uid) ?? [];
    const current = this.now.get(uid) ?? [];
    const isUnchanged = known.length === current.length && known.every((event, at) => event === current[at]);
    // A day that was changed here may know its series by the id that it has here.
    const uids = [uid, ...current.map(({ id }) => id)];
    const ids = [...current, ...found].map(({ remoteId }) => stripComponentMarker(remoteId));
    return (
      isUnchanged && !uids.some(one => this.unsentUids.has(one)) && !ids.some(one => this.unsentIds.has(one))
    );
  }
}

/** Without those that Google has never named. */
export function familiesOf(events: readonly CalendarEvent[]): Families {
  const families = new Map<string, CalendarEvent[]>();
  for (const event of events) {
    if (event.remoteId === '') continue;
    const family = families.get(event.icsUid);
    if (family) family.push(event);
    else families.set(event.icsUid, [event]);
  }
  return families;
}

function dayOf({ recurrenceId, recurrenceIdDate }: CalendarEvent): string {
  return recurrenceIdDate?.formatDateKey() ?? recurrenceId;
}

function hasSameReminders(known: CalendarEvent, event: CalendarEvent): boolean {
  const held = known.reminders && googleReminders(known.reminders);
  return (
    held === undefined ||
    JSON.stringify(held) === JSON.stringify(event.reminders && googleReminders(event.reminders))
  );
}

function namesOf({ remoteId, etag, googleSyncedRecurrenceFingerprint }: CalendarEvent): string {
  return [remoteId, etag, googleSyncedRecurrenceFingerprint].join(' ');
}
