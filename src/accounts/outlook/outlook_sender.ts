import type { Services } from '../../app_state/services.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import { occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import type { ChangeSender, OutgoingChange, SendResult } from '../../cloud/synced_kind.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { exclusionDateFor } from '../../events/series/exclusion_dates.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { unheldRepeat } from '../../events/series/unheld_repeat.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { changedEventBody, outlookEventBody } from './event_body.ts';
import { calendarPath, eventPath } from './fetch_changes.ts';
import { Graph, GraphError, isGone, notRenewed } from './graph.ts';
import { eventFromGraph, seriesQuery } from './graph_event.ts';
import { notesWithJoinBlock } from './join_block.ts';
import { findSeriesDays } from './series_days.ts';
import { transactionOf } from './transaction.ts';

type EventChange = OutgoingChange<CalendarEvent>;
type SavedChange = EventChange & { readonly record: CalendarEvent };

/** Where an event belongs. */
interface Place {
  readonly graph: Graph;
  /** Of its calendar. */
  readonly path: string;
}

/** What is noted before a day of a series is changed alone. */
const dayName = /^OID\.(.*)\.\d{4}-\d\d-\d\d$/;
/** Carries the name of the request that has created an event: by it the event is found when the answer was lost. */
const requestProperty = 'String {c1e11611-bd32-43f0-89cd-95dd9352a100} Name CVCalendarEvent';
/** Others may change an event again and again. */
const mostTries = 5;

/** Tells Outlook what was changed here, and leaves all else of an event as it is. */
export class OutlookSender implements ChangeSender<CalendarEvent> {
  constructor(private readonly services: Services) {}

  async send(change: EventChange): Promise<SendResult<CalendarEvent>> {
    const { id, operation, record, categoryId } = change;
    const calendars = this.services.get(calendarAccountManagerKey);
    const category = calendars.findCalendarCategory(categoryId);
    const account = category && calendars.findAccount(category.accountId);
    if (!account) return { isSent: true };
    const refusal = record && unheldRepeat(record, 'outlook');
    if (refusal) return { isSent: false, text: refusal };
    const place = { graph: new Graph(this.services, account), path: calendarPath(category.id) };
    try {
      const saved = record && (await this.save(place, { ...change, record }));
      if (!record) await this.delete(place, change);
      console.info(`[Outlook] ${operation} ${id}`);
      return { isSent: true, ...(saved && { record: saved }) };
    } catch (error) {
      if (!(error instanceof GraphError)) throw error;
      const { status, message, reason } = error;
      const expired = message === notRenewed ? 'Outlook授权过期，刷新token失败' : 'Outlook授权过期';
      const text = status === 401 ? expired : `${message} ${reason}`.trim();
      return { isSent: false, ...(status > 0 && { code: status }), text };
    }
  }

  private async save(place: Place, change: SavedChange): Promise<CalendarEvent> {
    const { remoteId } = change;
    const edited = remoteId ? await this.edit(place, change, remoteId) : null;
    return edited ?? (await this.changeDay(place, change)) ?? this.create(place, change);
  }

  /** Null when Outlook does not have it any more. */
  private async edit(place: Place, change: SavedChange, remoteId: string): Promise<CalendarEvent | null> {
    const { graph, path } = place;
    const { record } = change;
    for (let tries = 0; tries < mostTries; tries++) {
      const there = await graph.find({ path: eventPath(path, remoteId), query: seriesQuery });
      if (!there) return null;
      // What was changed alone may be a usual day again: then nothing counts of what it was before.
      const previous = (there.type === 'occurrence' && this.usualDay(record)) || change.previous;
      const body = changedEventBody(previous, record, eventFromGraph(record, there));
      const answer = await this.patch(place, there, body);
      if (answer === 'changed meanwhile') continue;
      if (answer === 'too far') return this.replaceDay(place, change, remoteId);
      if (record.recurrence && hasOtherDays(change)) {
        await this.settleDays(place, record.copyWith({ remoteId }));
      }
      // What somebody else has changed since is still to be fetched.
      return withNames(record, answer, there.changeKey === record.etag);
    }
    throw new GraphError(412, 'Outlook接口错误: 412');
  }

  private async patch(
    { graph, path }: Place,
    there: JsonObject,
    body: JsonObject,
  ): Promise<JsonObject | 'changed meanwhile' | 'too far'> {
    if (Object.keys(body).length === 0) return there;
    const ifMatch = textForm(there['@odata.etag']) ?? undefined;
    const address = eventPath(path, textForm(there.id) ?? '');
    const changes =
      there.isOnlineMeeting === true && isJsonObject(body.body)
        ? { ...body, body: await notesOfMeeting(graph, address, body.body) }
        : body;
    try {
      return await graph.ask({ method: 'PATCH', path: address, body: changes, ifMatch });
    } catch (error) {
      if (!(error instanceof GraphError)) throw error;
      if (error.status === 412) return 'changed meanwhile';
      if (error.code === 'ErrorOccurrenceCrossingBoundary') return 'too far';
      throw error;
    }
  }

  /** Null when it is no day of a series, or that has no such day any more. */
  private async changeDay(place: Place, change: SavedChange): Promise<CalendarEvent | null> {
    const { record, firstCreate, noteCreate } = change;
    const series = this.seriesOf(record);
    const date = record.recurrenceIdDate;
    if (!series || !date) return null;
    if (!series.remoteId) throw new GraphError(0, '所属的循环日程还没有同步到 Outlook');
    if (firstCreate === null) await noteCreate(`OID.${series.remoteId}.${date.formatDateKey()}`);
    const day = await this.findDay(place, series, date);
    return day === null ? null : this.edit(place, { ...change, previous: this.usualDay(record) }, day);
  }

  /** Null when the series does not take place then. */
  private async findDay(
    { graph, path }: Place,
    series: CalendarEvent,
    date: DateTime,
  ): Promise<string | null> {
    const day = (await findSeriesDays(graph, path, series, [date])).get(date.formatDateKey());
    return day && day.state !== 'cancelled' ? day.id : null;
  }

  /** Outlook lets no day of a series go as far as the next one. It is an event of its own from then on. */
  private async replaceDay(place: Place, change: SavedChange, remoteId: string): Promise<CalendarEvent> {
    const saved = await this.create(place, { ...change, remoteId: '' });
    await this.remove(place, remoteId);
    return saved;
  }

  private async create(place: Place, change: SavedChange): Promise<CalendarEvent> {
    const { graph, path } = place;
    const { record, remoteId, firstCreate, noteCreate } = change;
    const earlier = firstCreate === null || dayName.test(firstCreate) ? null : firstCreate;
    for (const made of earlier === null ? [] : await this.findCreated(place, earlier)) {
      const edited = await this.edit(place, { ...change, previous: null }, made);
      if (edited) return edited;
    }
    const name = earlier ?? transactionOf(record.id, remoteId !== '');
    await noteCreate(name);
    const body = {
      ...outlookEventBody(record),
      ...(await this.copyOfSeries(place, record)),
      transactionId: name,
      singleValueExtendedProperties: [{ id: requestProperty, value: name }],
    };
    const made = await graph.ask({ method: 'POST', path: `${path}/events`, body });
    const saved = withNames(record, made, record.recurrenceId === '');
    if (record.exDates?.length) await this.settleDays(place, saved);
    return saved;
  }

  private async findCreated({ graph, path }: Place, name: string): Promise<readonly string[]> {
    const value = name.replaceAll("'", "''");
    const $filter = `singleValueExtendedProperties/Any(p:p/id eq '${requestProperty}' and p/value eq '${value}')`;
    const found = await graph.list({ path: `${path}/events`, query: { $filter, $select: 'id' } });
    return found.flatMap(({ id }) => textForm(id) ?? []);
  }

  /** What leaves a series takes its guests along, and its notes as they are written there. */
  private async copyOfSeries({ graph, path }: Place, record: CalendarEvent): Promise<JsonObject> {
    const family = familyOf(record.id);
    const series = this.eventsBeside(record).find(
      ({ id, recurrence, remoteId }) => recurrence && remoteId && familyOf(id) === family,
    );
    const there = series && (await graph.find({ path: eventPath(path, series.remoteId), isFormatted: true }));
    if (!there) return {};
    const { body, attendees, isOrganizer, categories, importance, sensitivity, showAs } = there;
    return {
      ...(series.description === record.description && { body }),
      // Others than the organizer invite nobody.
      ...(isOrganizer !== false && { attendees }),
      categories,
      importance,
      sensitivity,
      showAs,
    };
  }

  private async delete(place: Place, change: EventChange): Promise<void> {
    const { remoteId, firstCreate, previous, categoryId } = change;
    if (remoteId && (await this.remove(place, remoteId))) return;
    const [, seriesId, day] = dayName.exec(firstCreate ?? '') ?? [];
    const name = seriesId ? null : firstCreate;
    for (const made of name === null ? [] : await this.findCreated(place, name)) {
      await this.remove(place, made);
    }
    // A day of a series has another id once it was changed, or is as usual again.
    const date = previous?.recurrenceIdDate ?? DateTime.parse(day ?? '');
    const events = this.services.get(eventManagerKey).eventsOfCategory(categoryId);
    const series = previous ? this.seriesOf(previous) : events.find(event => event.remoteId === seriesId);
    if (!date || !series?.remoteId) return;
    const found = await this.findDay(place, series, date);
    if (found) await this.remove(place, found);
  }

  /** False when it is gone already. */
  private async remove({ graph, path }: Place, remoteId: string): Promise<boolean> {
    try {
      await graph.ask({ method: 'DELETE', path: eventPath(path, remoteId) });
      return true;
    } catch (error) {
      if (isGone(error)) return false;
      throw error;
    }
  }

  /**
   * Outlook hears of a cancelled day by its deletion alone, and forgets with a new rhythm which days were cancelled or
   * changed.
   */
  private async settleDays(place: Place, series: CalendarEvent): Promise<void> {
    const keyOf = (date: DateTime | null) => date?.formatDateKey() ?? '';
    const changed = new Map(this.changedDaysOf(series).map(day => [keyOf(day.recurrenceIdDate), day]));
    const dates = [
      ...(series.exDates ?? []),
      ...[...changed.values()].flatMap(day => day.recurrenceIdDate ?? []),
    ];
    const there = await findSeriesDays(place.graph, place.path, series, dates);
    const isUsual = (date: string) => there.get(date)?.state === 'usual';
    for (const date of new Set(dates.map(keyOf))) {
      const day = there.get(date);
      if (day?.state === 'usual' && !changed.has(date)) await this.remove(place, day.id);
    }
    const events = this.services.get(eventManagerKey);
    const queue = this.services.get(syncQueueManagerKey);
    for (const [date, day] of changed) {
      const isForgotten = isUsual(date) || !there.has(date);
      if (isForgotten && day.remoteId !== '' && !queue.isWaiting('event', day.id)) {
        await events.saveEvent(day.id, event => event.copyWith({}));
      }
    }
  }

  /** As the series has it, where it was not changed alone. Null when the series is gone. */
  private usualDay(day: CalendarEvent): CalendarEvent | null {
    const series = this.seriesOf(day);
    if (!series || !day.recurrenceIdDate) return null;
    const start = exclusionDateFor(series, day.recurrenceIdDate);
    return series.copyWith({ start, end: occurrenceEnd(series, start), recurrence: null, exDates: null });
  }

  private seriesOf(day: CalendarEvent): CalendarEvent | null {
    if (day.recurrenceId === '') return null;
    return this.eventsBeside(day).find(one => one.recurrence && uidOf(one) === day.icsUid) ?? null;
  }

  private changedDaysOf(series: CalendarEvent): readonly CalendarEvent[] {
    const uid = uidOf(series);
    return this.eventsBeside(series).filter(day => day.recurrenceId !== '' && day.icsUid === uid);
  }

  /** In the same calendar. */
  private eventsBeside({ id, categoryId }: CalendarEvent): readonly CalendarEvent[] {
    return this.services
      .get(eventManagerKey)
      .eventsOfCategory(categoryId)
      .filter(event => event.id !== id);
  }
}

async function notesOfMeeting(graph: Graph, path: string, notes: JsonObject): Promise<JsonObject> {
  const { body } = await graph.ask({ path, query: { $select: 'body' }, isFormatted: true });
  const written = isJsonObject(body) ? (textForm(body.content) ?? '') : '';
  const content = notesWithJoinBlock(textForm(notes.content) ?? '', written);
  return content === null ? notes : { contentType: 'html', content };
}

/** Also when an earlier request has told Outlook already. */
function hasOtherDays({ previous, record }: SavedChange): boolean {
  const daysOf = ({ start, end, allDay, recurrence, exDates }: CalendarEvent) =>
    JSON.stringify([start, end, allDay, recurrence, exDates]);
  return !previous || daysOf(previous) !== daysOf(record);
}

function uidOf({ icsUid, id }: CalendarEvent): string {
  return icsUid || id;
}

/** By which Outlook knows it from now on. */
function withNames(
  record: CalendarEvent,
  { id, changeKey, iCalUId }: JsonObject,
  isKnown: boolean,
): CalendarEvent {
  // By that it is found again when somebody puts it into another calendar. Days know their series by our own name.
  const name = record.icsUid === '' && !record.recurrence ? textForm(iCalUId) : null;
  return record.copyWith({
    remoteId: textForm(id) ?? '',
    icsUid: name || uidOf(record),
    etag: isKnown ? (textForm(changeKey) ?? '') : '',
  });
}
