import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import { occurrenceEnd } from '../../calendar_core/recurrence/occurrence_times.ts';
import type { ChangeSender, OutgoingChange, SendResult } from '../../cloud/synced_kind.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { noLink } from '../../events/series/detached_exceptions.ts';
import { recurrenceFingerprint, unheldRuleFingerprint } from '../../events/series/recurrence_fingerprint.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { IcsEditError } from '../../exchange/ics/edit/ics_edit_error.ts';
import {
  hasComponentMarker,
  icsComponentIdentity,
  stripComponentMarker,
} from '../../exchange/ics/write/component_identity.ts';
import { changesForGoogle } from './event_changes.ts';
import { googleRecurrenceRoundTrips } from './event_from_google.ts';
import { calendarEventToGoogleBody } from './event_to_google.ts';
import { describeGoogleError, GoogleCalendarApiException, GoogleStateError } from './google_errors.ts';
import { googleEventIdFor } from './google_event_id.ts';
import { GoogleEvents } from './google_events.ts';
import type { GoogleRequests } from './google_requests.ts';

type EventChange = OutgoingChange<CalendarEvent>;
type SavedChange = EventChange & { readonly record: CalendarEvent };

/** Where an event belongs. */
interface Place {
  readonly account: CalendarAccount;
  readonly category: CalendarCategory;
  readonly there: GoogleEvents;
}

/** Others may change an event again and again. */
const mostTries = 5;
const busyText = '这个日程在 Google 日历中一直有改动，稍后自动重试';

/** What only Google knows of an event, and what leaves a series takes along. */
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
export class GoogleSender implements ChangeSender<CalendarEvent> {
  constructor(
    private readonly services: Services,
    private readonly requests: GoogleRequests,
  ) {}

  async send(change: EventChange): Promise<SendResult<CalendarEvent>> {
    const calendars = this.services.get(calendarAccountManagerKey);
    const category = calendars.findCalendarCategory(change.categoryId);
    const account = category && calendars.findAccount(category.accountId);
    if (!account) return { isSent: true };
    const place = { account, category, there: new GoogleEvents(this.requests, account, category.id) };
    const { record, remoteId, firstCreate } = change;
    const known = [...new Set([remoteId, firstCreate ?? ''])].filter(id => id !== '');
    try {
      if (known.some(id => id.startsWith('/caldav/'))) {
        throw new GoogleStateError('旧版 Google 日程标识尚未迁移，请先刷新该日历再重试');
      }
      if (record) return { isSent: true, record: await this.save(place, { ...change, record }, known) };
      for (const id of known) await this.delete(place, change, id);
      return { isSent: true };
    } catch (error) {
      const isRefused =
        error instanceof GoogleCalendarApiException ||
        error instanceof GoogleStateError ||
        error instanceof IcsEditError;
      if (!isRefused) throw error;
      return {
        isSent: false,
        text: error instanceof IcsEditError ? error.message : describeGoogleError(error),
      };
    }
  }

  private async save(place: Place, change: SavedChange, known: readonly string[]): Promise<CalendarEvent> {
    const moved = await this.moveHere(place, change);
    if (moved) return moved;
    // Made anew, what another program has put into another calendar would be there twice.
    for (const there of [place.there, ...this.othersThan(place)]) {
      const saved = await this.editFirst({ ...place, there }, change, known);
      if (saved) return saved;
    }
    const added = await this.addDay(place, change);
    return added ?? (await this.editFirst(place, change, known, true)) ?? this.create(place, change);
  }

  /** From another calendar of the account. Gives what had to be made anew. */
  private async moveHere(place: Place, change: SavedChange): Promise<CalendarEvent | null> {
    const { account, there } = place;
    const { record, previous } = change;
    // The days of a series go with it.
    if (!previous?.remoteId || previous.categoryId === record.categoryId || record.recurrenceId) return null;
    if (previous.recurrenceId) {
      const former = new GoogleEvents(this.requests, account, previous.categoryId);
      const id = await former.idOf(previous.remoteId);
      const day = id === null ? null : await former.find(id, '读取 Google 循环日程');
      const moved = await this.create(place, change, day);
      await this.deleteFrom(former, place, previous, previous.remoteId);
      return moved;
    }
    const others = account.calendars.map(({ id }) => id).filter(id => id !== record.categoryId);
    for (const id of new Set([previous.categoryId, ...others])) {
      if (await there.moveFrom(id, previous.remoteId)) break;
    }
    return null;
  }

  private othersThan({ account, category }: Place): readonly GoogleEvents[] {
    const others = account.calendars.filter(({ id, isWritable }) => isWritable && id !== category.id);
    return others.map(({ id }) => new GoogleEvents(this.requests, account, id));
  }

  private async editFirst(
    place: Place,
    change: SavedChange,
    known: readonly string[],
    revives = false,
  ): Promise<CalendarEvent | null> {
    for (const remoteId of known) {
      const saved = await this.edit(place, change, remoteId, revives);
      if (saved) return saved;
    }
    return null;
  }

  /** Null when Google does not have it any more. What was deleted there a while ago can come back as a whole. */
  private async edit(
    { there }: Place,
    { record, previous }: SavedChange,
    remoteId: string,
    revives: boolean,
  ): Promise<CalendarEvent | null> {
    const id = await there.idOf(remoteId);
    for (let tries = 0; id !== null && tries < mostTries; tries++) {
      const item = await there.find(id, '读取待修改的 Google 日程');
      const isCancelled = item?.status === 'cancelled';
      if (!item || (isCancelled && !revives)) return null;
      const changes = changesForGoogle({
        record,
        previous: isCancelled ? null : previous,
        item,
        current: isCancelled ? null : await there.read(item),
        changedDays: this.daysOf(record).flatMap(({ recurrenceIdDate }) => recurrenceIdDate ?? []),
      });
      const saved = changes ? await there.update({ ...item, ...changes }, '更新 Google 日程') : item;
      if (!saved) continue;
      if (changes && ('start' in changes || 'recurrence' in changes)) await this.keepChangedDays(record);
      // What somebody else has changed since is still to be fetched.
      return withNames(record, saved, item.etag === record.etag);
    }
    if (id === null) return null;
    throw new GoogleStateError(busyText);
  }

  /** A day that was changed alone here. Null when its series is not there. */
  private async addDay(place: Place, change: SavedChange): Promise<CalendarEvent | null> {
    const { record, noteCreate } = change;
    if (record.recurrenceId === '') return null;
    const others = this.othersOf(record).filter(other => isOfSeries(record, other));
    const series = others.find(({ recurrenceId }) => recurrenceId === '') ?? null;
    const known = series ?? others.find(({ remoteId }) => hasComponentMarker(remoteId));
    if (!known) return null;
    const remoteId = icsComponentIdentity(stripComponentMarker(known.remoteId), record);
    await noteCreate(remoteId);
    const start = record.recurrenceIdDate;
    const usual = series && start && series.copyWith({ start, end: occurrenceEnd(series, start) });
    return this.edit(place, { ...change, previous: usual }, remoteId, true);
  }

  /** What leaves a series takes the guests, links and files of its origin along. */
  private async create(
    place: Place,
    change: SavedChange,
    origin: JsonObject | null = null,
  ): Promise<CalendarEvent> {
    const { there } = place;
    // A day whose series is gone stands alone.
    const record = change.record.recurrenceId === '' ? change.record : change.record.copyWith(noLink);
    const id = await googleEventIdFor(record.categoryId, record.id);
    const own = Object.entries(origin ?? (await this.originOf(place, record)) ?? {});
    const body = {
      ...Object.fromEntries(own.filter(([name]) => ownFields.has(name))),
      ...calendarEventToGoogleBody(record),
      id,
    };
    await change.noteCreate(id);
    const created = await there.create(body);
    if (created) return withNames(record, created, true);
    // An earlier request has arrived, or it was deleted there.
    const found = await this.edit(place, { ...change, record, previous: null }, id, true);
    if (found) return found;
    throw new GoogleStateError('Google 未返回日程 ID');
  }

  /** The series that an event has left. */
  private async originOf({ there }: Place, record: CalendarEvent): Promise<JsonObject | null> {
    const family = familyOf(record.id);
    const origin = this.othersOf(record).find(
      ({ id, recurrenceId }) => recurrenceId === '' && familyOf(id) === family,
    );
    return origin ? there.find(origin.remoteId, '读取 Google 循环日程') : null;
  }

  /** Google forgets the days that were changed alone when their series gets another rhythm. They are sent once more. */
  private async keepChangedDays(series: CalendarEvent): Promise<void> {
    const days = this.daysOf(series);
    if (days.length === 0) return;
    await this.services.get(eventManagerKey).change(edit => {
      for (const { id } of days) edit.saveEvent(id, day => day, { touch: false });
    });
  }

  /** The days of a series that were changed alone. */
  private daysOf(series: CalendarEvent): readonly CalendarEvent[] {
    if (series.recurrenceId !== '') return [];
    const events = this.services.get(eventManagerKey).eventsOfCategory(series.categoryId);
    return events.filter(event => event.recurrenceId !== '' && isOfSeries(event, series));
  }

  /** Of the same calendar, as far as Google has them. */
  private othersOf({ id, categoryId }: CalendarEvent): readonly CalendarEvent[] {
    const events = this.services.get(eventManagerKey).eventsOfCategory(categoryId);
    return events.filter(event => event.id !== id && event.remoteId !== '');
  }

  private async delete(place: Place, { previous }: EventChange, remoteId: string): Promise<void> {
    const { account, category } = place;
    // It may have been on its way into another calendar.
    for (const id of new Set([previous?.categoryId ?? category.id, category.id])) {
      await this.deleteFrom(new GoogleEvents(this.requests, account, id), place, previous, remoteId);
    }
  }

  private async deleteFrom(
    there: GoogleEvents,
    place: Place,
    previous: CalendarEvent | null,
    remoteId: string,
  ): Promise<void> {
    const id = await there.idOf(remoteId);
    let etag = previous?.recurrenceId === '' ? previous.etag : null;
    for (let tries = 0; id !== null && tries < mostTries; tries++) {
      if (etag !== null && (await there.delete(id, etag))) return;
      const item = await there.find(id, '读取待取消的 Google 循环实例');
      if (!item || item.status === 'cancelled') return;
      if (item.recurringEventId) {
        if (await there.update({ ...item, status: 'cancelled' }, '取消 Google 循环实例')) return;
      } else if (previous && !isAsSeen(previous, item, await there.read(item))) {
        // Whoever deleted it has not seen what it is now.
        return this.fetchAnew(place);
      } else etag = textForm(item.etag);
    }
    if (id !== null) throw new GoogleStateError(busyText);
  }

  /** All that its calendar has comes with the next refresh. */
  private fetchAnew({ account, category }: Place): Promise<void> {
    return this.services.get(calendarAccountManagerKey).updateAccount(account.id, account => {
      const calendars = account.calendars.map(calendar =>
        calendar.id === category.id ? calendar.copyWith({ googleSyncToken: null }) : calendar,
      );
      return account.copyWith({ calendars });
    });
  }
}

/** A series that was made here is known to its days by its id until Google has named it. */
function isOfSeries({ icsUid }: CalendarEvent, series: CalendarEvent): boolean {
  return icsUid !== '' && (icsUid === series.icsUid || icsUid === series.id);
}

/** Guests who answer, for instance, change nothing that the user has seen. */
function isAsSeen(seen: CalendarEvent, item: JsonObject, current: CalendarEvent | null): boolean {
  const changedDays = seen.exDates ?? [];
  return changesForGoogle({ previous: null, record: seen, item, current, changedDays }) === null;
}

/** By which Google knows it from now on. What is still to be fetched of it has no version here. */
function withNames(record: CalendarEvent, item: JsonObject, isKnown: boolean): CalendarEvent {
  const remoteId = textForm(item.id) ?? '';
  if (!remoteId) throw new GoogleStateError('Google 未返回日程 ID');
  // Of other series, some days are events of their own here.
  const isHeld = googleRecurrenceRoundTrips(item);
  return record.copyWith({
    remoteId,
    icsUid: textForm(item.iCalUID) ?? remoteId,
    etag: isKnown && isHeld ? (textForm(item.etag) ?? '') : '',
    googleSyncedRecurrenceFingerprint: isHeld ? recurrenceFingerprint(record) : unheldRuleFingerprint,
  });
}
