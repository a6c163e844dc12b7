import type { Services } from '../../app_state/services.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { previousOf } from '../../cloud/queue/cloud_waiting.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import type { ChangeSender, OutgoingChange, SendResult } from '../../cloud/synced_kind.ts';
import { isEditedItem } from '../../events/cloud/merge_item.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { inStep } from '../../events/model/sync_record.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { outsideLink } from '../../events/series/detached_exceptions.ts';
import { deleteFromEventSeries } from '../../events/series/edit_event_series.ts';
import { exDatesWith } from '../../events/series/exclusion_dates.ts';
import { daysDeletedBehind, dayThere, usualDay } from '../../events/series/over_theirs.ts';
import { isRescheduled } from '../../events/series/schedule_changes.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { icsComponentIdentity, stripComponentMarker } from '../../exchange/ics/write/component_identity.ts';
import { keepDeletedEvent } from './keep_unsent_events.ts';
import { NextSeries } from './next_series.ts';

export type EventChange = OutgoingChange<CalendarEvent>;

export interface SavedChange extends EventChange {
  readonly record: CalendarEvent;
  /** Of a changed day: its series as it is stored here. */
  readonly series: CalendarEvent | null;
}

/** A day of a series that somebody has changed alone. */
export interface ChangedDay {
  readonly event: CalendarEvent;
  /** For which it stands. */
  readonly date: DateTime;
}

/** Somebody else has deleted what was to be changed. */
export class DeletedThereError extends Error {}

/** What others have made of a series is stored here by now, and goes along with the next try. */
class NotedFirstError extends Error {}

const later = { isSent: false, isPostponed: true } as const;

/**
 * Brings changes to a calendar that others change too, the same way to all servers: each lays what the user has changed
 * over what is there by then (`overTheirs`), and stores that only if nobody was faster. What others have deleted stays so.
 */
export abstract class LinkedSender implements ChangeSender<CalendarEvent> {
  private readonly next: NextSeries;

  constructor(protected readonly services: Services) {
    this.next = new NextSeries(services);
  }

  async send(change: EventChange): Promise<SendResult<CalendarEvent>> {
    const { record, previous } = change;
    if (!record) return this.delete(change);
    const series = this.seriesOf(record);
    // Its days have no names there yet.
    if (series?.remoteId === '') return later;
    // A series ends there once what goes on in its place has arrived, and has taken over what others have made of it.
    if (record.remoteId !== '' && record.recurrence && this.hasUnsentPart(record)) return later;
    const date = record.recurrenceIdDate;
    const isNew = record.remoteId === '' && previous === null && change.firstCreate === null;
    const saved = {
      ...change,
      record: this.withoutUnsentDays(record),
      previous: previous && this.withoutUnsentDays(previous),
      ...(isNew && series && date && { previous: usualDay(series, date) }),
      series,
    };
    try {
      const result = await this.save(saved).catch(error => this.saveInNext(saved, error));
      if (!result.isSent || !result.record) return result;
      return { isSent: true, record: result.record.copyWith({ exDates: record.exDates }) };
    } catch (error) {
      if (error instanceof NotedFirstError) return later;
      if (!(error instanceof DeletedThereError)) throw error;
      // It may be the user who has given the series other days, which go first.
      if (series && this.isRescheduledHere(series)) return later;
      if (previous && !isEditedItem(record, previous)) return { isSent: true, record };
      await keepDeletedEvent(this.services, record);
      return later;
    }
  }

  protected abstract save(change: SavedChange): Promise<SendResult<CalendarEvent>>;

  protected abstract delete(change: EventChange): Promise<SendResult<CalendarEvent>>;

  /** Whether the server has had it, itself or as a day of its series: then it is not made anew when it is gone. */
  protected wasThere({ operation, previous, record }: SavedChange): boolean {
    return operation === 'update' || (record.recurrenceId !== '' && previous !== null);
  }

  /** Of the same calendar, as far as its server has them. */
  protected othersOf({ id, categoryId }: CalendarEvent): readonly CalendarEvent[] {
    return this.eventsOf(categoryId).filter(event => event.id !== id && event.remoteId !== '');
  }

  /** The days of a series that were changed alone. */
  protected daysOf(series: CalendarEvent): readonly CalendarEvent[] {
    if (series.recurrenceId !== '') return [];
    return this.eventsOf(series.categoryId).filter(
      event => event.recurrenceId !== '' && isOfSeries(event, series),
    );
  }

  /**
   * Google and Outlook forget the days that were changed alone when their series gets other times. Those that are known here
   * are sent once more.
   */
  protected async sendDaysAgain(days: readonly CalendarEvent[]): Promise<void> {
    const queue = this.services.get(syncQueueManagerKey);
    const forgotten = days.filter(({ id, remoteId }) => remoteId !== '' && !queue.isWaiting('event', id));
    if (forgotten.length === 0) return;
    await this.services.get(eventManagerKey).change(edit => {
      for (const { id } of forgotten) edit.saveEvent(id, day => day.copyWith({}), { touch: false });
    });
  }

  /**
   * Of that, what others have changed or cancelled is stored here first: else nobody would know it any more once an answer is
   * lost. `theirs` is the series as its server has it, or the part of it that `record` was.
   */
  protected async noteTheirDays(
    { record, previous }: SavedChange,
    theirs: CalendarEvent,
    changed: readonly ChangedDay[],
  ): Promise<void> {
    if (!previous) return;
    const own = this.daysOf(record).flatMap(({ recurrenceIdDate }) => recurrenceIdDate ?? []);
    const isAmong = (date: DateTime | null, dates: readonly DateTime[] | null) =>
      date !== null && dates?.some(one => one.isSameDay(date)) === true;
    const isNew = record.remoteId === '';
    const days = changed.flatMap(({ event, date }) => {
      const day = dayThere(record, theirs, date);
      if (!day || isAmong(day, own)) return [];
      const link = { ...outsideLink(record, day), categoryId: record.categoryId };
      return event.copyWith({ ...link, ...inStep, ...(isNew && { id: '', remoteId: '', etag: '' }) });
    });
    const left = (theirs.exDates ?? []).flatMap(date => {
      const day = dayThere(record, theirs, date);
      const wasKnown = isAmong(dayThere(previous, theirs, date), previous.exDates);
      return day && !wasKnown && !isAmong(day, [...own, ...(record.exDates ?? [])]) ? day : [];
    });
    if (days.length + left.length === 0) return;
    await this.services.get(eventManagerKey).change(edit => {
      for (const day of days) edit.addEvent(day, { sync: isNew, touch: false });
      const withDays = (series: CalendarEvent) => series.copyWith({ exDates: exDatesWith(series, ...left) });
      edit.saveEvent(record.id, withDays, { sync: false, touch: false });
    });
    this.services.get(syncQueueManagerKey).processQueue();
    throw new NotedFirstError();
  }

  /**
   * Where somebody has ended a series there and goes on with another one, that loses the days which the user has deleted of
   * this one. `theirs` is the series as its server has it.
   */
  protected async deleteInNext({ record, previous }: SavedChange, theirs: CalendarEvent): Promise<void> {
    if (!previous?.recurrence || !theirs.recurrence) return;
    const { single, from } = daysDeletedBehind(theirs, { record, previous });
    const needs = seriesNeedsOf(this.services);
    for (const date of [...single, ...(from ? [from] : [])]) {
      const next = await this.next.dayOf(previous, date, record.updatedAt);
      if (!next) continue;
      const day = {
        seriesId: next.series.id,
        date: next.date,
        scope: date === from ? 'future' : 'single',
      } as const;
      await needs.events.change(edit => deleteFromEventSeries(edit, needs, day));
    }
  }

  /** What stands there as usual has been forgotten: nothing counts of what it was before. */
  protected overUsualDay(change: SavedChange): SavedChange {
    const { operation, series, record } = change;
    const date = record.recurrenceIdDate;
    return operation === 'update' && series && date
      ? { ...change, previous: usualDay(series, date) }
      : change;
  }

  protected seriesOf(day: CalendarEvent): CalendarEvent | null {
    if (day.recurrenceId === '') return null;
    const isMeant = (event: CalendarEvent) => event.recurrenceId === '' && isOfSeries(day, event);
    return this.eventsOf(day.categoryId).find(isMeant) ?? null;
  }

  /** A day, or all days from one on, may lie in another series there by now. */
  private async saveInNext(change: SavedChange, error: unknown): Promise<SendResult<CalendarEvent>> {
    const { record, previous, series, operation } = change;
    const since = operation === 'create' ? record.createdAt : record.updatedAt;
    const origin = series ?? this.othersOf(record).find(({ id }) => id === previous?.id);
    const date = record.recurrenceIdDate ?? previous?.start;
    const isDeleted = error instanceof DeletedThereError;
    const next = isDeleted && origin?.recurrence && date ? await this.next.dayOf(origin, date, since) : null;
    if (!next || !date) throw error;
    if (series) {
      await this.services.get(eventManagerKey).change(edit => {
        const link = { ...outsideLink(next.series, next.date), remoteId: '', etag: '' };
        edit.saveEvent(record.id, day => day.copyWith(link), { touch: false });
        const withDay = (one: CalendarEvent) => one.copyWith({ exDates: exDatesWith(one, next.date) });
        edit.saveEvent(next.series.id, withDay, { touch: false });
      });
      throw new NotedFirstError();
    }
    const days = next.date.daysSince(date);
    const moved = (event: CalendarEvent) =>
      event.copyWith({
        start: event.start?.addDays(days),
        end: event.end?.addDays(days),
        exDates: event.exDates?.map(day => day.addDays(days)),
      });
    const { id, remoteId, icsUid } = next.series;
    const part = previous && moved(previous).copyWith({ id, remoteId, icsUid });
    return this.save({ ...change, record: moved(record), previous: part });
  }

  /** A day that was changed alone here stands there as usual until its turn comes: nobody is told that it was cancelled. */
  private withoutUnsentDays(series: CalendarEvent): CalendarEvent {
    const unsent = this.daysOf(series).filter(({ remoteId }) => remoteId === '');
    if (unsent.length === 0) return series;
    const isUnsent = (date: CalendarEvent['start']) =>
      unsent.some(({ recurrenceIdDate }) => date && recurrenceIdDate?.isSameDay(date));
    return series.copyWith({ exDates: series.exDates?.filter(date => !isUnsent(date)) ?? null });
  }

  private hasUnsentPart({ id: seriesId, categoryId }: CalendarEvent): boolean {
    return this.eventsOf(categoryId).some(
      ({ id, remoteId, recurrenceId }) =>
        remoteId === '' && recurrenceId === '' && familyOf(id) === familyOf(seriesId),
    );
  }

  private isRescheduledHere(series: CalendarEvent): boolean {
    const queue = this.services.get(syncQueueManagerKey);
    const entry = queue.waiting.find(
      ({ entityType, entityId }) => entityType === 'event' && entityId === series.id,
    );
    const kind = queue.kindOf('event');
    const previous = kind && entry ? previousOf(kind, entry) : series;
    return !(previous instanceof CalendarEvent) || isRescheduled(previous, series);
  }

  private eventsOf(categoryId: string): readonly CalendarEvent[] {
    return this.services.get(eventManagerKey).eventsOfCategory(categoryId);
  }
}

/** Under which its server may have an event. A day that was never sent as one of its own is a part of its series there. */
export function namesOf({ remoteId, firstCreate, previous, record }: EventChange): readonly string[] {
  const names = new Set([remoteId, firstCreate ?? ''].filter(id => id !== ''));
  const isUsualDay = names.size === 0 && !record && previous?.recurrenceId && previous.remoteId;
  return isUsualDay ? [icsComponentIdentity(stripComponentMarker(previous.remoteId), previous)] : [...names];
}

/** A series that was made here is known to its days by its id until its server has named it. */
function isOfSeries({ icsUid }: CalendarEvent, series: CalendarEvent): boolean {
  return icsUid !== '' && (icsUid === series.icsUid || icsUid === series.id);
}
