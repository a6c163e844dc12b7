/*
 * Carries changes of events from the app to Outlook through Microsoft Graph, taking a series
 * together with its changed days. `OutlookSender` gives its base class an `OutlookGroups` for the
 * calendar concerned, which opens, creates and writes such a group, and turns a `GraphError` that
 * gets out into a result with a text. An edit is laid over what Outlook has now, and just the
 * difference is sent, under the etag that was read. The series comes first and its days after it,
 * since a new rhythm makes Outlook forget them.
 */
import { deviceKey } from '../../app_state/device_services.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';
import type { OutgoingChange, SendResult } from '../../cloud/synced_kind.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { isWhole, uidOf } from '../../events/series/detached_exceptions.ts';
import { unheldRepeat } from '../../events/series/unheld_repeat.ts';
import { textsOfAll, withUserChanges } from '../../exchange/ics/edit/field_changes.ts';
import {
  ChangedThereError,
  FamilySender,
  type GroupChange,
  type GroupPlace,
  NoSuchDayError,
  type OpenGroup,
  type Origin,
} from '../sync/family_sender.ts';
import { changedEventBody, outlookEventBody } from './event_body.ts';
import {
  calendarPath,
  eventPath,
  findInstances,
  outlookSyncWindow,
  type SyncWindow,
} from './fetch_outlook_changes.ts';
import { Graph, GraphError, isGone, notRenewed } from './graph.ts';
import { dayFromGraph, eventFromGraph, familyFromGraph, isSeries, seriesQuery } from './graph_event.ts';
import { notesWithJoinBlock } from './join_block.ts';
import { ruleFromGraph } from './repeat_pattern.ts';
import { findSeriesDays } from './series_days.ts';
import { transactionOf } from './transaction.ts';

/**
 * `there` is the item as Graph gave it, for a series the series itself. Its id and etag are needed
 * for writing, while `events` holds the same in the app's form for comparing.
 */
interface OutlookGroup extends OpenGroup {
  readonly there: JsonObject;
}

/** Carries the uid of an event that the app has made: by it the event is found when the answer was lost. */
const uidProperty = 'String {c1e11611-bd32-43f0-89cd-95dd9352a100} Name CVCalendarEvent';

/** Tells Outlook what was changed here, and leaves all else of an event as it is. */
export class OutlookSender extends FamilySender<OutlookGroup> {
  override async send(change: OutgoingChange<CalendarEvent>): Promise<SendResult<CalendarEvent>> {
    const { id, operation } = change;
    try {
      const result = await super.send(change);
      if (result.isSent) console.info(`[Outlook] ${operation} ${id}`);
      return result;
    } catch (error) {
      // Only failures of Graph become a result; anything else goes on to the caller.
      if (!(error instanceof GraphError)) throw error;
      const { status, message, reason } = error;
      const expired = message === notRenewed ? 'Outlook授权过期，刷新token失败' : 'Outlook授权过期';
      const text = status === 401 ? expired : `${message} ${reason}`.trim();
      // Status 0 is not an HTTP status, so the result then has no `code`.
      return { isSent: false, ...(status > 0 && { code: status }), text };
    }
  }

  /**
   * Gives the event as it would come back from Outlook, by making the body and reading it again.
   * Ids and dates left out are put back from the event here, whatever that round trip makes of
   * them.
   */
  protected override asTold(event: CalendarEvent): CalendarEvent {
    const { icsUid, remoteId, recurrenceId, recurrenceIdDate, exDates } = event;
    const type = event.recurrence ? 'seriesMaster' : 'singleInstance';
    const told = eventFromGraph(event, { ...outlookEventBody(event), type });
    return told?.copyWith({ icsUid, remoteId, recurrenceId, recurrenceIdDate, exDates }) ?? event;
  }

  protected override refusalOf(event: CalendarEvent): string | null {
    return unheldRepeat(event, 'outlook');
  }

  /**
   * A calendar that belongs to no account has no place. The window is taken from the device's
   * clock at this moment, and matters just for series that are shown day by day.
   */
  protected placeOf(categoryId: string): GroupPlace<OutlookGroup> | null {
    const account = this.services.get(calendarAccountManagerKey).accountOf(categoryId);
    const window = outlookSyncWindow(this.services.get(deviceKey).clock.instant);
    return account && new OutlookGroups(new Graph(this.services, account), categoryId, window);
  }
}

class OutlookGroups implements GroupPlace<OutlookGroup> {
  private readonly path: string;

  constructor(
    private readonly graph: Graph,
    private readonly categoryId: string,
    private readonly window: SyncWindow,
  ) {
    this.path = calendarPath(categoryId);
  }

  async open(known: CalendarEvent): Promise<OutlookGroup | null> {
    // Without a `remoteId` the event may still be at Outlook, when it was created but the answer
    // was lost. Then it is looked for by its uid, and null means that it is not there.
    const ids = known.remoteId ? [known.remoteId] : await this.findCreated(uidOf(known));
    for (const id of ids) {
      const there = await this.findWhole(id);
      if (there)
        return { there, categoryId: this.categoryId, events: await this.eventsOf(there, uidOf(known)) };
    }
    return null;
  }

  async create(
    change: GroupChange,
    origin: Origin<OutlookGroup> | null,
  ): Promise<readonly CalendarEvent[] | null> {
    const { wanted } = change;
    const whole = wanted.find(isWhole);
    // Days alone cannot be created, as they need a series to belong to.
    if (!whole) return [];
    const made = await this.make(whole, origin);
    // Changed or cancelled days can be written only once the series stands. Without them the
    // answer to the POST already tells all.
    const hasDays = wanted.length > 1 || Boolean(whole.exDates?.length);
    return hasDays ? this.writeDays(made, change) : this.eventsOf(made, uidOf(whole));
  }

  async write(
    { there, events }: OutlookGroup,
    change: GroupChange,
  ): Promise<readonly CalendarEvent[] | null> {
    const { previous, wanted } = change;
    const id = textForm(there.id) ?? '';
    const [theirs = null] = events;
    // With nothing wanted any more the item is deleted, and a series goes with all its days.
    if (wanted.length === 0 || !theirs) {
      await this.remove(id);
      return [];
    }
    const whole = wanted.find(isWhole);
    const former = previous.find(one => one.id === whole?.id);
    const texts = textsOfAll(previous, wanted);
    // Normally the user's changes are laid over what Outlook has now: if the title was edited here
    // and the location there, both stay. Without a former state the event is taken as it is. If no
    // whole is wanted, as with a series shown day by day, the texts go to the series itself.
    const edited = whole ? (former ? withUserChanges(theirs, former, whole) : whole) : theirs.copyWith(texts);
    const body = changedEventBody(theirs, edited);
    // Nothing differs in the whole, so there is no PATCH, and the events that were read still hold
    // for the days.
    if (Object.keys(body).length === 0) return this.writeDays(there, change, events);
    const saved = await this.patch(there, body);
    if (!saved) return null;
    // The series has the new texts now. Putting them on the former days as well keeps them from
    // looking like an edit of each day.
    const known = previous.map(event => event.copyWith(whole ? {} : texts));
    // Read again because the PATCH may have changed which days are cancelled or changed. `events`
    // is not passed on for the same reason.
    return this.writeDays((await this.findWhole(id)) ?? there, { ...change, previous: known });
  }

  /**
   * Writes each day of a series that is not as here. Outlook hears of a cancelled day by its deletion alone, and
   * forgets with a new rhythm which days were cancelled or changed.
   */
  private async writeDays(
    there: JsonObject,
    { previous, wanted }: GroupChange,
    known: readonly CalendarEvent[] | null = null,
  ): Promise<readonly CalendarEvent[]> {
    const id = textForm(there.id) ?? '';
    const uid = uidOf(wanted[0] ?? new CalendarEvent({}));
    const events = known ?? (await this.eventsOf(there, uid));
    const series = wanted.find(isWhole) ?? null;
    const days = wanted.filter(one => !isWhole(one));
    // Compares the date that a day had in the rhythm, not its start, so a day that was moved is
    // still found.
    const onDay = ({ recurrenceIdDate: date }: CalendarEvent) =>
      events.find(one => date && one.recurrenceIdDate?.isSameDay(date));
    const bodyOf = (day: CalendarEvent, theirs: CalendarEvent) => {
      const before = previous.find(one => one.id === day.id);
      // Outlook has no changed day here, perhaps because a new rhythm has wiped it out. Before and
      // after may then be equal, although all has to be sent again: a 21st moved to 11:00 needs
      // its hours anew when the series goes from 9:00 to 14:00.
      const isForgotten = series !== null && onDay(day) === undefined;
      return changedEventBody(theirs, before && !isForgotten ? withUserChanges(theirs, before, day) : day);
    };
    const changed = days.filter(day => {
      const theirs = onDay(day);
      return !theirs || Object.keys(bodyOf(day, theirs)).length > 0;
    });
    const isWanted = (event: CalendarEvent) => wanted.some(one => onDay(one) === event);
    // Days that are changed at Outlook but no longer wanted here; their deletion cancels them.
    const gone = events.filter(event => !isWhole(event) && !isWanted(event));
    for (const { remoteId } of gone) await this.remove(remoteId);
    // Dates that need no cancelling: those already cancelled there, and the changed days, which
    // the app also lists among its `exDates`. With `exDates` 20 and 21, a changed 21st and nothing
    // cancelled there, just the 20th is cancelled; without this the 21st would be deleted before
    // it is written.
    const leftOut = [
      ...(events.find(isWhole)?.exDates ?? []),
      ...days.flatMap(day => day.recurrenceIdDate ?? []),
    ];
    const cancelled = (series?.exDates ?? []).filter(date => !leftOut.some(one => one.isSameDay(date)));
    if (changed.length + cancelled.length + gone.length === 0) return events;

    const named = (series ?? wanted[0] ?? new CalendarEvent({})).copyWith({ remoteId: id });
    const dates = [...cancelled, ...changed.flatMap(day => day.recurrenceIdDate ?? [])];
    const found = await findSeriesDays(this.graph, this.path, { series: named, there, dates });
    for (const date of cancelled) {
      const day = found.get(date.formatDateKey());
      if (day && day.state !== 'cancelled') await this.remove(day.id);
    }
    for (const day of changed) {
      const place = found.get(day.recurrenceIdDate?.formatDateKey() ?? '');
      // A day that is not in the series, or is cancelled there, cannot be patched. The error names
      // it, so that it can be dealt with apart from the series.
      if (!place || place.state === 'cancelled') throw new NoSuchDayError(day);
      // Read once more for its present fields and its own etag.
      const item = await this.graph.find({ path: eventPath(this.path, place.id), query: seriesQuery });
      const theirs = item && eventFromGraph(day, item);
      if (!item || !theirs) continue;
      const saved = await this.patch(item, bodyOf(day, theirs), day);
      // The tag of the day was out of date. Days before this one may be written already.
      if (!saved) throw new ChangedThereError();
    }
    const now = await this.findWhole(id);
    return now ? this.eventsOf(now, uid) : [];
  }

  /**
   * Creates an event. One that has left another event takes along the guests, and the notes as they are written there.
   */
  private async make(event: CalendarEvent, origin: Origin<OutlookGroup> | null): Promise<JsonObject> {
    const { graph, path } = this;
    // A day of a series has guests and notes of its own, so it is copied from its own item and not
    // from the series. The series serves when the day has no id.
    const id = origin?.event.recurrenceId ? origin.event.remoteId : textForm(origin?.open.there.id);
    const there =
      origin &&
      (await graph.find({
        path: eventPath(path, id || textForm(origin.open.there.id) || ''),
        isFormatted: true,
      }));
    const hasSameNotes = origin !== null && (origin.event.description ?? '') === (event.description ?? '');
    // The order counts: the copied fields replace those made from the app's event. By
    // `transactionId` Graph recognises a POST that is repeated, and by the uid `findCreated` finds
    // the event later.
    const body = {
      ...outlookEventBody(event),
      ...(there && copiedFields(there, hasSameNotes)),
      transactionId: transactionOf(uidOf(event), event.remoteId !== ''),
      singleValueExtendedProperties: [{ id: uidProperty, value: uidOf(event) }],
    };
    return graph.ask({ method: 'POST', path: `${path}/events`, body });
  }

  private async patch(
    there: JsonObject,
    body: JsonObject,
    day: CalendarEvent | null = null,
  ): Promise<JsonObject | null> {
    const { graph, path } = this;
    const ifMatch = textForm(there['@odata.etag']) ?? undefined;
    const address = eventPath(path, textForm(there.id) ?? '');
    // The notes of an online meeting hold the block for joining, which a new body would wipe out.
    const changes =
      there.isOnlineMeeting === true && isJsonObject(body.body)
        ? { ...body, body: await notesOfMeeting(graph, address, body.body) }
        : body;
    try {
      return await graph.ask({ method: 'PATCH', path: address, body: changes, ifMatch });
    } catch (error) {
      if (!(error instanceof GraphError)) throw error;
      // Somebody has changed the item since it was read. Null leaves it to the caller to start
      // again from the new state.
      if (error.status === 412) return null;
      // Outlook lets no day of a series go as far as the next one.
      if (day && error.code === 'ErrorOccurrenceCrossingBoundary') throw new NoSuchDayError(day);
      throw error;
    }
  }

  /** Reads an event; for a day of a series, the series. */
  private async findWhole(id: string): Promise<JsonObject | null> {
    const { graph, path } = this;
    const found = await graph.find({ path: eventPath(path, id), query: seriesQuery });
    const seriesId = textForm(found?.seriesMasterId);
    const there = seriesId
      ? await graph.find({ path: eventPath(path, seriesId), query: seriesQuery })
      : found;
    // Graph gives the changed days in pages. Days missing here would later be taken for unchanged,
    // so the further pages are fetched and joined to the first.
    const more = textForm(there?.['exceptionOccurrences@odata.nextLink']);
    if (!there || !more) return there;
    const days = [...(readList(there.exceptionOccurrences) ?? []), ...(await graph.list({ path: more }))];
    return { ...there, exceptionOccurrences: days };
  }

  /**
   * The events that the app makes of one at Outlook. For a series for which it has no rule these are the single days.
   */
  private async eventsOf(there: JsonObject, uid: string): Promise<readonly CalendarEvent[]> {
    if (!isSeries(there) || ruleFromGraph(there.recurrence)) return familyFromGraph(there, uid);
    // Read as a single event, as there is no rule to be had, and used as the pattern for its days.
    // These are fetched for the window alone, since a series may have no end.
    const series = eventFromGraph(new CalendarEvent({ icsUid: uid }), { ...there, type: 'singleInstance' });
    const days = await findInstances(this.graph, this.path, textForm(there.id) ?? '', this.window);
    return series ? days.flatMap(day => dayFromGraph(new CalendarEvent({}), day, series) ?? []) : [];
  }

  private async findCreated(uid: string): Promise<readonly string[]> {
    // OData writes a quote within a string as two: `a'b` becomes `a''b`.
    const value = uid.replaceAll("'", "''");
    const $filter = `singleValueExtendedProperties/Any(p:p/id eq '${uidProperty}' and p/value eq '${value}')`;
    const found = await this.graph.list({ path: `${this.path}/events`, query: { $filter, $select: 'id' } });
    return found.flatMap(({ id }) => textForm(id) ?? []);
  }

  private async remove(remoteId: string): Promise<void> {
    try {
      await this.graph.ask({ method: 'DELETE', path: eventPath(this.path, remoteId) });
    } catch (error) {
      // What is already gone counts as deleted, so a deletion can be repeated. No etag is sent, so
      // newer changes there do not stop it.
      if (!isGone(error)) throw error;
    }
  }
}

/**
 * Picks what a new event takes over from the one it has left. Times and rhythm are not among it,
 * as they come from the app's event, and the notes are copied only if they were not edited here.
 */
function copiedFields(there: JsonObject, hasSameNotes: boolean): JsonObject {
  const { body, attendees, isOrganizer, categories, importance, sensitivity, showAs } = there;
  return {
    ...(hasSameNotes && { body }),
    // Whoever is not the organizer invites nobody.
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
  // Joins the new notes with the block found in the body as it is written at Outlook. On null the
  // notes go out as they are.
  const content = notesWithJoinBlock(textForm(notes.content) ?? '', written);
  return content === null ? notes : { contentType: 'html', content };
}
