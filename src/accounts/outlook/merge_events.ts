import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { inStep } from '../../events/model/sync_record.ts';
import { exDatesWith } from '../../events/series/exclusion_dates.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { subscriptionEventSnapshot } from '../subscriptions/subscription_identity.ts';
import { type MergedEvent, mergedEventsOf } from '../sync/merged_events.ts';
import type { RefusedChanges } from '../sync/refused_changes.ts';
import { firstReminderMinutes } from './event_body.ts';
import type { StoredEvents } from './fetch_changes.ts';
import { dayFromGraph, eventFromGraph, isSeries, originalDate } from './graph_event.ts';
import { ruleFromGraph } from './repeat_pattern.ts';
import { recordIdOf } from './transaction.ts';

/**
 * What brings the stored events in step with what was fetched. Left alone is what was changed here since Outlook was
 * asked, and what waits to be sent.
 */
export class EventMerge {
  /** By their own ids, without those that are stored as they are. */
  readonly saved = new Map<string, MergedEvent>();
  readonly deletedIds = new Set<string>();
  /** Something was changed here meanwhile: what Outlook says of it has to be fetched once more. */
  isBehind = false;
  private readonly before: StoredEvents;
  private readonly gone: ReadonlySet<string>;
  private readonly events: readonly CalendarEvent[];
  private readonly now: Map<string, CalendarEvent>;
  private readonly queue;
  /** Deleted here, and Outlook does not know yet. */
  private readonly unsent: ReadonlySet<string>;
  private readonly unsentIds: ReadonlySet<string>;
  /** Series that the app has no rule for, by their ids: only their days are stored. */
  private readonly unheld = new Map<string, CalendarEvent>();
  private readonly newEvent;

  constructor(
    services: Services,
    private readonly category: CalendarCategory,
    private readonly refused: RefusedChanges,
    /** As they were before Outlook was asked, and what is gone there. */
    { before, gone }: { readonly before: StoredEvents; readonly gone: ReadonlySet<string> },
  ) {
    this.before = before;
    this.gone = gone;
    this.newEvent = mergedEventsOf(services).newEventsOf(category);
    this.events = services.get(eventManagerKey).eventsOfCategory(category.id);
    this.now = new Map(byRemoteId(this.events));
    this.queue = services.get(syncQueueManagerKey);
    this.unsent = new Set(this.queue.waitingRemoteIds(category.id));
    const account = services.get(calendarAccountManagerKey).findAccount(category.accountId);
    const calendars = new Set(account?.calendars.map(({ id }) => id));
    // What had been deleted there waits for the cloud, in a calendar of the app's own.
    const waiting = this.queue.waiting.filter(({ categoryId }) => calendars.has(categoryId));
    this.unsentIds = new Set(waiting.map(({ entityId }) => entityId));
  }

  /** A series before its days. */
  take(json: JsonObject): void {
    const remoteId = textForm(json.id) ?? '';
    if (isSeries(json) && !ruleFromGraph(json.recurrence)) {
      this.takeUnheld(remoteId, json);
      return;
    }
    const seriesId = textForm(json.seriesMasterId) ?? '';
    const series = this.unheld.get(seriesId) ?? this.now.get(seriesId);
    // Its series waits here to be sent, and shows this day itself.
    if (json.type === 'occurrence' && !this.unheld.has(seriesId)) return;
    const known = this.now.get(remoteId) ?? (series && this.dayOf(series, json));
    if (known ? !this.isFree(known) : this.isOnItsWay(remoteId, json)) return;
    const empty = new CalendarEvent({ categoryId: this.category.id });
    const read = series ? dayFromGraph(known ?? empty, json, series) : eventFromGraph(known ?? empty, json);
    if (!read) {
      console.warn('[Outlook] an event cannot be read');
      return;
    }
    const there = this.withWaitingDays(known ? merged(known, read) : this.withOwnFields(read));
    const event = this.withRefused(known, there.copyWith(inStep));
    if (!event) return;
    const isChanged = !known || subscriptionEventSnapshot(known) !== subscriptionEventSnapshot(event);
    if (!isChanged && known.remoteId === remoteId && known.etag === event.etag) return;
    this.saved.set(event.id, { event, isChanged });
    this.now.set(remoteId, event);
  }

  /** It may come from another calendar, where the user has set something for it. */
  private withOwnFields(read: CalendarEvent): CalendarEvent {
    const { star, color, reminders, hasLocalReminderOverride } = this.newEvent(read);
    return read.copyWith({
      star,
      color,
      hasLocalReminderOverride,
      ...(hasLocalReminderOverride && { reminders }),
    });
  }

  /** Null: it stays as it is here. */
  private withRefused(known: CalendarEvent | undefined, there: CalendarEvent): CalendarEvent | null {
    if (!known || !this.refused.has(known.id)) return there;
    return known.etag !== '' && known.etag === there.etag ? null : this.refused.over(known, there);
  }

  private takeUnheld(remoteId: string, json: JsonObject): void {
    const known = this.now.get(remoteId);
    // As a whole it was changed or deleted here.
    if (this.unsent.has(remoteId)) this.isBehind = true;
    if (this.unsent.has(remoteId) || (known && (!this.isFree(known) || this.refused.has(known.id)))) return;
    const first = eventFromGraph(new CalendarEvent({ categoryId: this.category.id }), {
      ...json,
      type: 'singleInstance',
    });
    if (!first) return;
    // By that the next fetch finds it.
    this.unheld.set(remoteId, first.copyWith({ icsUid: remoteId }));
    // It had a rule until now.
    if (known) this.deletedIds.add(known.id);
  }

  remove(remoteId: string): void {
    const known = this.now.get(remoteId);
    if (!known || this.saved.has(known.id) || !this.isFree(known) || this.refused.has(known.id)) return;
    this.deletedIds.add(known.id);
    if (!known.recurrence) return;
    for (const day of this.events) {
      if (day.recurrenceId !== '' && day.icsUid === known.icsUid) this.remove(day.remoteId);
    }
  }

  /** Outlook does not know yet which days were changed alone here. */
  private withWaitingDays(series: CalendarEvent): CalendarEvent {
    if (!series.recurrence) return series;
    const waiting = this.events.flatMap(({ id, icsUid, recurrenceIdDate }) =>
      recurrenceIdDate && icsUid === series.icsUid && this.queue.isWaiting('event', id)
        ? recurrenceIdDate
        : [],
    );
    return waiting.length > 0 ? series.copyWith({ exDates: exDatesWith(series, ...waiting) }) : series;
  }

  /** It may have got another id there. What has left the series is still there under its own. */
  private dayOf(series: CalendarEvent, json: JsonObject): CalendarEvent | undefined {
    const date = originalDate(json, series);
    const uid = series.icsUid || series.id;
    return this.events.find(
      event =>
        event.icsUid === uid &&
        date !== null &&
        event.recurrenceIdDate?.isSameDay(date) &&
        (event.remoteId === '' || this.gone.has(event.remoteId)),
    );
  }

  private isFree(event: CalendarEvent): boolean {
    if (this.queue.isWaiting('event', event.id) && !this.refused.has(event.id)) return false;
    const isSame = this.before.get(event.remoteId) === event;
    if (!isSame) this.isBehind = true;
    return isSame;
  }

  /** Its own record does not know yet under which id it is there. */
  private isOnItsWay(remoteId: string, { transactionId }: JsonObject): boolean {
    const recordId = recordIdOf(textForm(transactionId) ?? '');
    const isWaiting = this.unsent.has(remoteId) || this.unsentIds.has(recordId);
    // It may be another part of what that record has left.
    this.isBehind ||= isWaiting;
    return isWaiting;
  }
}

export function byRemoteId(events: readonly CalendarEvent[]): StoredEvents {
  return new Map(events.flatMap(event => (event.remoteId ? [[event.remoteId, event]] : [])));
}

/** With what Outlook cannot hold, such as a second reminder. */
function merged(known: CalendarEvent, read: CalendarEvent): CalendarEvent {
  const { exDates } = read;
  const daysOf = (event: CalendarEvent) =>
    (event.exDates ?? [])
      .map(day => day.formatDateKey())
      .sort()
      .join();
  const hasSameDays = daysOf(known) === daysOf(read);
  // Whether a day of a series was cancelled does not show in its version.
  const { byWeekdays, monthlyType } = known.recurrence ?? {};
  // An earlier version took each first day of a month for its first Monday.
  const isMisread = monthlyType?.type === 'MonthlyWeekday' && (byWeekdays?.length ?? 0) > 1;
  const isSameVersion = known.etag !== '' && known.etag === read.etag && !isMisread;
  if (isSameVersion) return hasSameDays ? known : known.copyWith({ exDates });
  const hasSameReminder =
    known.hasLocalReminderOverride || firstReminderMinutes(known) === firstReminderMinutes(read);
  return read.copyWith({
    ...(hasSameReminder && { reminders: known.reminders }),
    ...(hasSameDays && { exDates: known.exDates }),
  });
}
