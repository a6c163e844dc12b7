/*
 * Sends one outgoing change of an event or a whole series to Google Calendar and gives back the
 * events as Google then holds them. The sender turns known failures into a refused result and, for
 * each calendar, hands out a place that can open, create or write a group. A group keeps Google's
 * raw items next to the events read from them, so an update lays its changes over the raw item and
 * the remaining fields go back as they came. The series is written first and its single days after
 * it, because the days are found and judged by the series as it then stands. Null from an update
 * or a lookup means that the item could not be written or found, and callers turn it into a result
 * or an error.
 */
import type { Services } from '../../app_state/services.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import type { RecurrenceExpander } from '../../calendar_core/recurrence/recurrence_expander.ts';
import type { OutgoingChange, SendResult } from '../../cloud/synced_kind.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { isWhole, uidOf } from '../../events/series/detached_exceptions.ts';
import { usualDay } from '../../events/series/over_theirs.ts';
import { daysOfSeries } from '../../events/series/series_days.ts';
import { hasSameTimes } from '../../exchange/ics/edit/edit_times.ts';
import { textsOfAll } from '../../exchange/ics/edit/field_changes.ts';
import { IcsEditError } from '../../exchange/ics/edit/ics_edit_error.ts';
import { isSameInFile } from '../../exchange/ics/edit/write_event.ts';
import {
  ChangedThereError,
  FamilySender,
  type GroupChange,
  type GroupPlace,
  NoSuchDayError,
  type OpenGroup,
  type Origin,
} from '../sync/family_sender.ts';
import { changesForGoogle } from './event_changes.ts';
import { uidProperty } from './event_from_google.ts';
import { calendarEventToGoogleBody } from './event_to_google.ts';
import { describeGoogleError, GoogleCalendarApiException, GoogleStateError } from './google_errors.ts';
import { googleEventIdFor } from './google_event_id.ts';
import { GoogleEvents } from './google_events.ts';
import type { GoogleRequests } from './google_requests.ts';

interface GoogleGroup extends OpenGroup {
  /**
   * The raw item of the event or series. Updates spread it under the changes, so fields the app
   * does not model survive the write.
   */
  readonly item: JsonObject;
  /** The days of a series that were changed or cancelled alone. */
  readonly days: readonly JsonObject[];
}

/** Fields that only Google knows. What leaves a series takes them along. */
const ownFields: ReadonlySet<string> = new Set([
  'anyoneCanAddSelf',
  'attachments',
  'attendees',
  'colorId',
  'conferenceData',
  'extendedProperties',
  'guestsCanInviteOthers',
  'guestsCanModify',
  'guestsCanSeeOtherGuests',
  'reminders',
  'source',
  'transparency',
  'visibility',
]);

/** Writes what was changed here into the calendars at Google, and leaves all else there as it is. */
export class GoogleSender extends FamilySender<GoogleGroup> {
  constructor(
    services: Services,
    private readonly requests: GoogleRequests,
  ) {
    super(services);
  }

  override async send(change: OutgoingChange<CalendarEvent>): Promise<SendResult<CalendarEvent>> {
    // Ids of this form are refused before any request is made, since the lookups below work with
    // ids of Google events.
    if (change.remoteId.startsWith('/caldav/'))
      return { isSent: false, text: '旧版 Google 日程标识尚未迁移，请先刷新该日历再重试' };
    try {
      return await super.send(change);
    } catch (error) {
      if (error instanceof IcsEditError) return { isSent: false, text: error.message };
      // Only refusals that can be told to the user become a result; any other error goes on to the
      // caller.
      const isRefused = error instanceof GoogleCalendarApiException || error instanceof GoogleStateError;
      if (!isRefused) throw error;
      return { isSent: false, text: describeGoogleError(error) };
    }
  }

  protected placeOf(categoryId: string): GroupPlace<GoogleGroup> | null {
    const account = this.services.get(calendarAccountManagerKey).accountOf(categoryId);
    if (!account) return null;
    // A group may turn up in another calendar of the same account, but only writable ones are
    // searched.
    const others = account.calendars.filter(({ id, isWritable }) => isWritable && id !== categoryId);
    const eventsOf = (id: string) => new GoogleEvents(this.requests, account, id);
    return new GoogleGroups(
      eventsOf(categoryId),
      others.map(({ id }) => eventsOf(id)),
      seriesNeedsOf(this.services).expander,
    );
  }
}

class GoogleGroups implements GroupPlace<GoogleGroup> {
  constructor(
    private readonly here: GoogleEvents,
    private readonly others: readonly GoogleEvents[],
    private readonly expander: RecurrenceExpander,
  ) {}

  /**
   * Looks in the own calendar first, then in the others. After a move it is the other way round:
   * the event is sought elsewhere, moved here and then opened here.
   */
  async open(known: CalendarEvent, isMovedHere: boolean): Promise<GoogleGroup | null> {
    const { here, others } = this;
    // An event without a remote id gets the same derived id that create uses, so one whose
    // creation arrived unnoticed can still be found.
    const id = known.remoteId || (await googleEventIdFor(known.categoryId, known.id));
    const found = isMovedHere ? null : await openIn(here, id);
    if (found) return found;
    for (const there of others) {
      const elsewhere = await openIn(there, id);
      if (!elsewhere) continue;
      if (!isMovedHere) return elsewhere;
      await here.moveFrom(there.categoryId, String(elsewhere.item.id));
      break;
    }
    // After a move this also finds an event that was in none of the other calendars because it is
    // here already.
    return isMovedHere ? openIn(here, id) : null;
  }

  async create(
    change: GroupChange,
    origin: Origin<GoogleGroup> | null,
  ): Promise<readonly CalendarEvent[] | null> {
    const { here } = this;
    const { wanted } = change;
    const whole = wanted.find(isWhole);
    if (!whole) return [];
    const id = await googleEventIdFor(whole.categoryId, whole.id);
    // A day that leaves its series takes along the fields of its own item, not those of the
    // series. If that day is not listed, nothing is copied.
    const isDay = origin !== null && origin.event.recurrenceId !== '';
    const item = isDay ? origin.open.days.find(day => day.id === origin.event.remoteId) : origin?.open.item;
    const copied = Object.fromEntries(Object.entries(item ?? {}).filter(([name]) => ownFields.has(name)));
    const body = {
      ...copied,
      ...calendarEventToGoogleBody(withoutDays(whole, wanted)),
      // By the uid other copies of the app know where a series goes on.
      extendedProperties: withUid(copied.extendedProperties, id, uidOf(whole)),
      id,
    };
    // No result from create leads to revive, which writes over the item that already has this id.
    // If that finds nothing either, null is given back.
    const created = (await here.create(body)) ?? (await this.revive(body));
    return created && this.writeDays(created, [], change);
  }

  async write(open: GoogleGroup, change: GroupChange): Promise<readonly CalendarEvent[] | null> {
    const { here } = this;
    const { item } = open;
    const { wanted, previous } = change;
    const whole = wanted.find(isWhole);
    // Nothing wanted any more means that the whole item goes, its days included. The etag names
    // the state that was opened.
    if (wanted.length === 0) return (await here.delete(String(item.id), String(item.etag))) ? [] : null;
    const theirs = open.events.find(isWhole) ?? null;
    if (!whole) return this.writeSingleDays(open, change);
    const former = previous.find(({ id }) => id === whole.id) ?? null;
    // With other times of its series, Google forgets the days that were changed alone.
    const isKept = theirs !== null && hasSameTimes(theirs, whole);
    // With unchanged times, the days Google already holds count as changed days too. With other
    // times only the wanted ones count, as the old ones no longer fit the series.
    const left = isKept ? open.events : [];
    const changedDays = [...wanted, ...left].flatMap(({ recurrenceIdDate }) => recurrenceIdDate ?? []);
    const changes = changesForGoogle({ item, theirs, previous: former, wanted: whole, changedDays });
    // Even if the series itself needs no update, its days may differ.
    if (!changes) return this.writeDays(item, open.days, change);
    const saved = await here.update({ ...item, ...changes }, '更新 Google 日程');
    if (!saved) return null;
    const isMoved = 'start' in changes || 'recurrence' in changes;
    // Days that are not known from opening must stay out of the list, as writeDays would otherwise
    // reset or cancel those that are not wanted.
    const known = new Set(open.days.map(({ id }) => id));
    // What others have done to a day meanwhile stays, and is fetched.
    const days = isMoved ? (await here.listDays(saved)).filter(({ id }) => known.has(id)) : open.days;
    return this.writeDays(saved, days, change);
  }

  /** Writes days of a series for which the app has no rule. */
  private async writeSingleDays(
    { item, days, events }: GoogleGroup,
    change: GroupChange,
  ): Promise<readonly CalendarEvent[] | null> {
    const { previous, wanted } = change;
    const texts = textsOfAll(previous, wanted);
    const [theirs = null] = events;
    // Text changes go to the series itself, so that its usual days follow without being written
    // one by one.
    const series = theirs?.copyWith({ ...texts, recurrenceId: '' });
    const changes =
      series && changesForGoogle({ item, theirs, previous: null, wanted: series, changedDays: [] });
    const saved = changes ? await this.here.update({ ...item, ...changes }, '更新 Google 日程') : item;
    if (!saved) return null;
    const listed = [...days];
    // Days that were here before and are wanted no more must be cancelled. writeDays cancels only
    // listed days, so a usual day is looked up and added to the list; one already listed is not
    // fetched twice.
    for (const day of previous.filter(({ id }) => !wanted.some(event => event.id === id))) {
      const id = days.some(one => one.id === day.remoteId)
        ? null
        : await this.here.findDay(String(item.id), day.recurrenceId);
      const found = id === null ? null : await this.here.find(id, '读取待取消的 Google 循环实例');
      if (found) listed.push(found);
    }
    // The series has these texts by now. With them in the former events too, a day that differs
    // only by them counts as unchanged and is skipped.
    const changed = previous.map(event => event.copyWith(texts));
    return this.writeDays(saved, listed, { ...change, previous: changed });
  }

  /** Writes each day of a series that is not as here. Gives the events as Google has them then. */
  private async writeDays(
    item: JsonObject,
    listed: readonly JsonObject[],
    { wanted, previous }: GroupChange,
  ): Promise<readonly CalendarEvent[]> {
    const { here, expander } = this;
    const days = new Map(listed.map(day => [String(day.id), day]));
    // Reads the map at the time of the call: first the state before any write, at the end the
    // state with all saved days.
    const read = () => here.readAll([item, ...days.values()]);
    const events = await read();
    // Each wanted day takes its id out of this map. What remains is listed at Google but not
    // wanted as a changed day.
    const left = new Map(days);
    const series = wanted.find(isWhole);
    for (const day of wanted.filter(({ recurrenceId }) => recurrenceId !== '')) {
      const known = previous.find(one => one.id === day.id) ?? null;
      const there = events.find(
        one =>
          one.recurrenceIdDate &&
          day.recurrenceIdDate?.isSameDay(one.recurrenceIdDate) &&
          days.has(one.remoteId),
      );
      // In a series for which the app has no rule, most days are as usual.
      if (!there && !series && known && isSameInFile(known, day)) continue;
      const id = there?.remoteId ?? (await here.findDay(String(item.id), day.recurrenceId));
      // Once the series has moved, another day may be there.
      const former = there && known?.remoteId === id ? known : null;
      const saved = id === null ? null : await this.writeDay(id, days.get(id), day, former);
      if (id === null || !saved) throw new NoSuchDayError(day);
      left.delete(id);
      days.set(id, saved);
    }
    for (const [id, listed] of left) {
      // For a remaining day the rule decides. If a weekly series still falls on Monday the 8th,
      // that day is written back as a usual one; if the series has moved to Tuesdays, it is
      // cancelled.
      const date = await here.placeOf(listed);
      // By now, that may be the place of a usual day.
      const isUsual = series && date && daysOfSeries(expander, series, date, date).length > 0;
      if (!isUsual && listed.status === 'cancelled') continue;
      const saved = isUsual
        ? await this.writeDay(id, listed, usualDay(series, date), null)
        : await here.update({ ...listed, status: 'cancelled' }, '取消 Google 循环实例');
      if (!saved) throw new ChangedThereError();
      days.set(id, saved);
    }
    return read();
  }

  /** Writes one day of a series. Null: it is gone. */
  private async writeDay(
    id: string,
    listed: JsonObject | undefined,
    wanted: CalendarEvent,
    previous: CalendarEvent | null,
  ): Promise<JsonObject | null> {
    const { here } = this;
    // A list says hardly more of a cancelled day than that it is cancelled.
    const isTold = listed && listed.status !== 'cancelled';
    const item = isTold ? listed : await here.find(id, '读取 Google 循环日程');
    if (!item) return null;
    const theirs = await here.read(item);
    const changes = changesForGoogle({ item, theirs, previous, wanted, changedDays: [] });
    // Without changes no request is made, and the item as read counts as saved.
    const saved = changes ? await here.update({ ...item, ...changes }, '更新 Google 日程') : item;
    if (!saved) throw new ChangedThereError();
    return saved;
  }

  /** Writes an event whose id is taken: an earlier request has arrived, or the event was deleted there. */
  private async revive(body: JsonObject): Promise<JsonObject | null> {
    const there = await this.here.find(String(body.id), '读取待修改的 Google 日程');
    // The body wins over what is there, and the status brings back a deleted event.
    return there && this.here.update({ ...there, ...body, status: 'confirmed' }, '更新 Google 日程');
  }
}

async function openIn(there: GoogleEvents, remoteId: string): Promise<GoogleGroup | null> {
  const item = await there.findSeries(remoteId);
  // A cancelled item counts as absent, so the search goes on in the next calendar.
  if (!item || item.status === 'cancelled') return null;
  const days = item.recurrence ? await there.listDays(item) : [];
  return { categoryId: there.categoryId, item, days, events: await there.readAll([item, ...days]) };
}

/** The series without exclusions for days that were changed alone: Google would cancel these. */
function withoutDays(series: CalendarEvent, events: readonly CalendarEvent[]): CalendarEvent {
  const days = events.flatMap(({ recurrenceIdDate }) => recurrenceIdDate ?? []);
  // With exclusions on the 3rd and the 10th and a changed day on the 10th, only the 3rd stays
  // excluded. Null stays null.
  const exDates = series.exDates?.filter(date => !days.some(day => day.isSameDay(date))) ?? null;
  return series.copyWith({ exDates });
}

function withUid(properties: unknown, id: string, uid: string): JsonObject {
  const known = isJsonObject(properties) ? properties : {};
  const own = isJsonObject(known.private) ? known.private : {};
  // Both levels are merged, so other properties stay. Id "abc" and uid "x1" are stored as "abc
  // x1".
  return { ...known, private: { ...own, [uidProperty]: `${id} ${uid}` } };
}
