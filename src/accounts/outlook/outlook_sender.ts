import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { SendResult } from '../../cloud/synced_kind.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { dayThere, overTheirs, partThere } from '../../events/series/over_theirs.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { unheldRepeat } from '../../events/series/unheld_repeat.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import {
  type ChangedDay,
  DeletedThereError,
  type EventChange,
  LinkedSender,
  type SavedChange,
} from '../sync/linked_sender.ts';
import { changedEventBody, outlookEventBody } from './event_body.ts';
import { calendarPath, eventPath } from './fetch_changes.ts';
import { Graph, GraphError, isGone, notRenewed } from './graph.ts';
import { eventFromGraph, isSeries, originalDate, seriesQuery } from './graph_event.ts';
import { notesWithJoinBlock } from './join_block.ts';
import { ruleFromGraph } from './repeat_pattern.ts';
import { findSeriesDays } from './series_days.ts';
import { transactionOf } from './transaction.ts';

/** Where an event belongs. */
interface Place {
  readonly graph: Graph;
  /** Of its calendar. */
  readonly path: string;
}

/** The series that an event has left. */
interface Origin {
  /** With its notes as they are written there. */
  readonly there: JsonObject;
  readonly theirs: CalendarEvent;
  /** What Outlook has by now of the later part that the event was; null for others. */
  readonly part: CalendarEvent | null;
}

/** What is noted before a day of a series is changed alone. */
const dayName = /^OID\.(.*)\.\d{4}-\d\d-\d\d$/;
/** Carries the name of the request that has created an event: by it the event is found when the answer was lost. */
const requestProperty = 'String {c1e11611-bd32-43f0-89cd-95dd9352a100} Name CVCalendarEvent';
/** Others may change an event again and again. */
const mostTries = 5;

/** Tells Outlook what was changed here, and leaves all else of an event as it is. */
export class OutlookSender extends LinkedSender {
  protected async save(change: SavedChange): Promise<SendResult<CalendarEvent>> {
    const refusal = unheldRepeat(change.record, 'outlook');
    if (refusal) return { isSent: false, text: refusal };
    return this.attempt(change, async place => {
      const { remoteId } = change;
      const edited = remoteId ? await this.edit(place, change, remoteId) : null;
      const saved = edited ?? (await this.changeDay(place, change));
      if (saved) return saved;
      if (this.wasThere(change)) throw new DeletedThereError();
      return this.create(place, change);
    });
  }

  protected delete(change: EventChange): Promise<SendResult<CalendarEvent>> {
    return this.attempt(change, async place => {
      await this.deleteIn(place, change);
      return undefined;
    });
  }

  private async attempt(
    { id, operation, categoryId }: EventChange,
    work: (place: Place) => Promise<CalendarEvent | undefined>,
  ): Promise<SendResult<CalendarEvent>> {
    const calendars = this.services.get(calendarAccountManagerKey);
    const category = calendars.findCalendarCategory(categoryId);
    const account = category && calendars.findAccount(category.accountId);
    if (!account) return { isSent: true };
    try {
      const record = await work({
        graph: new Graph(this.services, account),
        path: calendarPath(category.id),
      });
      console.info(`[Outlook] ${operation} ${id}`);
      return { isSent: true, record };
    } catch (error) {
      if (!(error instanceof GraphError)) throw error;
      const { status, message, reason } = error;
      const expired = message === notRenewed ? 'Outlook授权过期，刷新token失败' : 'Outlook授权过期';
      const text = status === 401 ? expired : `${message} ${reason}`.trim();
      return { isSent: false, ...(status > 0 && { code: status }), text };
    }
  }

  /** Null when Outlook does not have it any more. */
  private async edit(place: Place, given: SavedChange, remoteId: string): Promise<CalendarEvent | null> {
    const { graph, path } = place;
    const { record } = given;
    for (let tries = 0; tries < mostTries; tries++) {
      const there = await graph.find({ path: eventPath(path, remoteId), query: seriesQuery });
      if (!there) return null;
      const change = there.type === 'occurrence' ? this.overUsualDay(given) : given;
      const theirs = eventFromGraph(record, readable(there));
      const wanted = theirs ? overTheirs(change, theirs) : record;
      const body = changedEventBody(theirs, wanted);
      if (theirs && record.recurrence) await this.deleteInNext(change, theirs);
      if (theirs && record.recurrence && ('start' in body || 'recurrence' in body)) {
        await this.noteTheirDays(change, theirs, changedDaysIn(there, theirs));
      }
      const answer = await this.patch(place, there, body);
      if (answer === 'changed meanwhile') continue;
      if (answer === 'too far') {
        const { icsUid, recurrenceId, recurrenceIdDate, etag } = record;
        const day = wanted.copyWith({ icsUid, recurrenceId, recurrenceIdDate, etag });
        return this.replaceDay(place, { ...change, record: day }, remoteId);
      }
      if (record.recurrence && hasOtherDays(change)) {
        await this.settleDays(place, wanted.copyWith({ remoteId }), record);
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
    const { record, series, firstCreate, noteCreate } = change;
    const date = record.recurrenceIdDate;
    if (!series || !date) return null;
    if (firstCreate === null) await noteCreate(`OID.${series.remoteId}.${date.formatDateKey()}`);
    const day = await this.findDay(place, series, date);
    return day === null ? null : this.edit(place, change, day);
  }

  /** Null when the series does not take place then. Somebody may have moved it since. */
  private async findDay(
    { graph, path }: Place,
    series: CalendarEvent,
    date: DateTime,
  ): Promise<string | null> {
    const there = await graph.find({ path: eventPath(path, series.remoteId), query: seriesQuery });
    const theirs = there && eventFromGraph(series, there);
    const now = theirs && dayThere(theirs, series, date);
    if (!now) return null;
    const day = (await findSeriesDays(graph, path, theirs, [now])).get(now.formatDateKey());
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
      const edited = await this.edit(place, change, made);
      if (edited) return edited;
    }
    const name = earlier ?? transactionOf(record.id, remoteId !== '');
    const origin = await this.originOf(place, change);
    const { part = null } = origin ?? {};
    const wanted = part ? overTheirs(change, part) : record;
    if (origin && part) await this.noteTheirDays(change, part, changedDaysIn(origin.there, part));
    await noteCreate(name, part ? undefined : record);
    const body = {
      ...outlookEventBody(wanted),
      ...(origin && copiedFields(origin.there, origin.theirs.description === wanted.description)),
      transactionId: name,
      singleValueExtendedProperties: [{ id: requestProperty, value: name }],
    };
    const made = await graph.ask({ method: 'POST', path: `${path}/events`, body });
    const saved = withNames(record, made, record.recurrenceId === '' && !part);
    if (wanted.exDates?.length) {
      await this.settleDays(place, wanted.copyWith({ remoteId: saved.remoteId }), record);
    }
    return saved;
  }

  private async findCreated({ graph, path }: Place, name: string): Promise<readonly string[]> {
    const value = name.replaceAll("'", "''");
    const $filter = `singleValueExtendedProperties/Any(p:p/id eq '${requestProperty}' and p/value eq '${value}')`;
    const found = await graph.list({ path: `${path}/events`, query: { $filter, $select: 'id' } });
    return found.flatMap(({ id }) => textForm(id) ?? []);
  }

  private async originOf({ graph, path }: Place, { record, previous }: SavedChange): Promise<Origin | null> {
    const others = this.othersOf(record).filter(({ recurrence }) => recurrence);
    const whole = others.find(({ id }) => id === previous?.id);
    const series = whole ?? others.find(({ id }) => familyOf(id) === familyOf(record.id));
    if (!series) return null;
    const address = eventPath(path, series.remoteId);
    const there = await graph.find({ path: address, query: seriesQuery });
    const theirs = there && eventFromGraph(series, there);
    const isPart = whole !== undefined && previous !== null && record.recurrenceId === '';
    const part = theirs && isPart ? partThere(theirs, previous, whole) : null;
    if (isPart && !part) throw new DeletedThereError();
    const formatted = theirs && (await graph.find({ path: address, isFormatted: true }));
    return theirs && { there: { ...there, ...formatted }, theirs, part };
  }

  private async deleteIn(place: Place, change: EventChange): Promise<void> {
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
   * changed. `series` is what it has got, and `record` the same as it is stored here.
   */
  private async settleDays(place: Place, series: CalendarEvent, record: CalendarEvent): Promise<void> {
    const keyOf = (date: DateTime) => date.formatDateKey();
    const changed = this.daysOf(record).flatMap(day => {
      const date = day.recurrenceIdDate && dayThere(series, record, day.recurrenceIdDate);
      return date ? [{ day, date }] : [];
    });
    const cancelled = series.exDates ?? [];
    const dates = [...cancelled, ...changed.map(({ date }) => date)];
    const there = await findSeriesDays(place.graph, place.path, series, dates);
    const isChanged = new Set(changed.map(({ date }) => keyOf(date)));
    for (const date of new Set(cancelled.map(keyOf))) {
      const day = there.get(date);
      if (day?.state === 'usual' && !isChanged.has(date)) await this.remove(place, day.id);
    }
    const isForgotten = (date: DateTime) => (there.get(keyOf(date))?.state ?? 'usual') === 'usual';
    await this.sendDaysAgain(changed.flatMap(({ day, date }) => (isForgotten(date) ? day : [])));
  }
}

/** A series for which the app has no rule is known by its first day. */
function readable(there: JsonObject): JsonObject {
  return isSeries(there) && !ruleFromGraph(there.recurrence) ? { ...there, type: 'singleInstance' } : there;
}

/** The days of a series that were changed alone. */
function changedDaysIn({ exceptionOccurrences }: JsonObject, theirs: CalendarEvent): readonly ChangedDay[] {
  return (readList(exceptionOccurrences) ?? []).filter(isJsonObject).flatMap(item => {
    const event = eventFromGraph(new CalendarEvent({}), item);
    const date = originalDate(item, theirs);
    return event && date ? [{ event, date }] : [];
  });
}

/** What leaves a series takes its guests along, and its notes as they are written there. */
function copiedFields(there: JsonObject, hasSameNotes: boolean): JsonObject {
  const { body, attendees, isOrganizer, categories, importance, sensitivity, showAs } = there;
  return {
    ...(hasSameNotes && { body }),
    // Others than the organizer invite nobody.
    ...(isOrganizer !== false && { attendees }),
    categories,
    importance,
    sensitivity,
    showAs,
  };
}

async function notesOfMeeting(graph: Graph, path: string, notes: JsonObject): Promise<JsonObject> {
  const { body } = await graph.ask({ path, query: { $select: 'body' }, isFormatted: true });
  const written = isJsonObject(body) ? (textForm(body.content) ?? '') : '';
  const content = notesWithJoinBlock(textForm(notes.content) ?? '', written);
  return content === null ? notes : { contentType: 'html', content };
}

/** Also when an earlier request has told Outlook already. */
function hasOtherDays({ previous, record, firstCreate }: SavedChange): boolean {
  const daysOf = ({ start, end, allDay, recurrence, exDates }: CalendarEvent) =>
    JSON.stringify([start, end, allDay, recurrence, exDates]);
  return firstCreate !== null || !previous || daysOf(previous) !== daysOf(record);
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
