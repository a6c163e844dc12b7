import type { Services } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { textForm } from '../../base/text/stored_values.ts';
import type { SendResult } from '../../cloud/synced_kind.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { noLink, outsideLink } from '../../events/series/detached_exceptions.ts';
import { dayThere, partThere, withTheirDays } from '../../events/series/over_theirs.ts';
import { recurrenceFingerprint, unheldRuleFingerprint } from '../../events/series/recurrence_fingerprint.ts';
import { isRescheduled } from '../../events/series/schedule_changes.ts';
import { familyOf } from '../../events/series/series_family.ts';
import { isAmong } from '../../exchange/ics/edit/edit_times.ts';
import { IcsEditError } from '../../exchange/ics/edit/ics_edit_error.ts';
import {
  hasComponentMarker,
  icsComponentIdentity,
  stripComponentMarker,
} from '../../exchange/ics/write/component_identity.ts';
import {
  DeletedThereError,
  type EventChange,
  LinkedSender,
  namesOf,
  type SavedChange,
} from '../sync/linked_sender.ts';
import { changesForGoogle, wantedAtGoogle } from './event_changes.ts';
import { googleRecurrenceRoundTrips } from './event_from_google.ts';
import { calendarEventToGoogleBody } from './event_to_google.ts';
import { describeGoogleError, GoogleCalendarApiException, GoogleStateError } from './google_errors.ts';
import { googleEventIdFor } from './google_event_id.ts';
import { GoogleEvents, type GoogleFamily } from './google_events.ts';
import type { GoogleRequests } from './google_requests.ts';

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
export class GoogleSender extends LinkedSender {
  constructor(
    services: Services,
    private readonly requests: GoogleRequests,
  ) {
    super(services);
  }

  protected save(change: SavedChange): Promise<SendResult<CalendarEvent>> {
    return this.attempt(change, async (place, known) => {
      const moved = await this.moveHere(place, change);
      if (moved) return moved;
      // Made anew, what another program has put into another calendar would be there twice.
      for (const there of [place.there, ...this.othersThan(place)]) {
        const saved = await this.editFirst({ ...place, there }, change, known);
        if (saved) return saved;
      }
      const added = await this.addDay(place, change);
      if (added) return added;
      if (this.wasThere(change)) throw new DeletedThereError();
      return this.create(place, change);
    });
  }

  protected delete(change: EventChange): Promise<SendResult<CalendarEvent>> {
    return this.attempt(change, async (place, known) => {
      for (const id of known) await this.deleteIn(place, change, id);
      return undefined;
    });
  }

  private async attempt(
    change: EventChange,
    work: (place: Place, known: readonly string[]) => Promise<CalendarEvent | undefined>,
  ): Promise<SendResult<CalendarEvent>> {
    const calendars = this.services.get(calendarAccountManagerKey);
    const category = calendars.findCalendarCategory(change.categoryId);
    const account = category && calendars.findAccount(category.accountId);
    if (!account) return { isSent: true };
    const place = { account, category, there: new GoogleEvents(this.requests, account, category.id) };
    const known = namesOf(change);
    try {
      if (known.some(id => id.startsWith('/caldav/'))) {
        throw new GoogleStateError('旧版 Google 日程标识尚未迁移，请先刷新该日历再重试');
      }
      return { isSent: true, record: await work(place, known) };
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
      const moved = await this.create(place, change, day && (await former.readFamily(day)));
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
  ): Promise<CalendarEvent | null> {
    for (const remoteId of known) {
      const saved = await this.edit(place, change, remoteId);
      if (saved) return saved;
    }
    return null;
  }

  /** Null when Google does not have it any more. What was deleted there a while ago can come back as a whole. */
  private async edit(
    { there }: Place,
    change: SavedChange,
    remoteId: string,
    revives = false,
  ): Promise<CalendarEvent | null> {
    const { record, previous } = change;
    const id = await there.idOf(remoteId);
    for (let tries = 0; id !== null && tries < mostTries; tries++) {
      const item = await there.find(id, '读取待修改的 Google 日程');
      if (!item || (item.status === 'cancelled' && !revives)) return null;
      const { event: theirs, days } = await there.readFamily(item);
      const wanted = theirs ? wantedAtGoogle(change, theirs) : record;
      const changedDays = [
        ...days.flatMap(({ date }) => (theirs && dayThere(wanted, theirs, date)) ?? []),
        ...this.daysOf(record).flatMap(
          ({ recurrenceIdDate: date }) => (date && dayThere(wanted, record, date)) ?? [],
        ),
      ];
      const changes = changesForGoogle({ item, theirs, wanted, changedDays });
      if (theirs && record.recurrence) await this.deleteInNext(change, theirs);
      const isMoved = changes !== null && ('start' in changes || 'recurrence' in changes);
      if (theirs && isMoved && record.recurrence) await this.noteTheirDays(change, theirs, days);
      const saved = changes ? await there.update({ ...item, ...changes }, '更新 Google 日程') : item;
      if (!saved) continue;
      // Also when an earlier request has told Google already.
      if (previous && isRescheduled(previous, record)) await this.sendDaysAgain(this.daysOf(record));
      // What somebody else has changed since is still to be fetched.
      return withNames(record, saved, item.etag === record.etag);
    }
    if (id === null) return null;
    throw new GoogleStateError(busyText);
  }

  /** A day that was changed alone here. Null when its series is not there. */
  private async addDay(place: Place, change: SavedChange): Promise<CalendarEvent | null> {
    const { record, series, noteCreate } = change;
    if (record.recurrenceId === '') return null;
    const others = this.othersOf(record).filter(({ icsUid }) => icsUid === record.icsUid);
    const known = series ?? others.find(({ remoteId }) => hasComponentMarker(remoteId));
    if (!known) return null;
    const seriesId = stripComponentMarker(known.remoteId);
    const remoteId = series
      ? await this.dayIdNow(place.there, series, record)
      : icsComponentIdentity(seriesId, record);
    if (remoteId === null) return null;
    await noteCreate(remoteId);
    return this.edit(place, this.overUsualDay(change), remoteId);
  }

  /** Somebody may have moved the series since. Null when it does not have that day any more. */
  private async dayIdNow(
    there: GoogleEvents,
    series: CalendarEvent,
    { recurrenceIdDate: date }: CalendarEvent,
  ): Promise<string | null> {
    const item = await there.find(series.remoteId, '读取 Google 循环日程');
    const theirs = item && item.status !== 'cancelled' ? await there.read(item) : null;
    const day = theirs && date && dayThere(theirs, series, date);
    return day ? there.findDay(series.remoteId, outsideLink(theirs, day).recurrenceId) : null;
  }

  /** What leaves a series takes the guests, links and files of its origin along, and what others have made of its days. */
  private async create(
    place: Place,
    change: SavedChange,
    origin: GoogleFamily | null = null,
  ): Promise<CalendarEvent> {
    const { there } = place;
    // A day whose series is gone stands alone.
    const record = change.record.recurrenceId === '' ? change.record : change.record.copyWith(noLink);
    const id = await googleEventIdFor(record.categoryId, record.id);
    const { item, event: theirs, days } = origin ?? (await this.originOf(place, { ...change, record })) ?? {};
    const wanted = theirs ? wantedAtGoogle({ ...change, record }, theirs) : record;
    if (theirs && days) await this.noteTheirDays(change, theirs, days);
    const changedDays = this.daysOf(record).flatMap(({ recurrenceIdDate }) => recurrenceIdDate ?? []);
    const exDates = wanted.exDates?.filter(date => !isAmong([date], changedDays)) ?? null;
    const body = {
      ...Object.fromEntries(Object.entries(item ?? {}).filter(([name]) => ownFields.has(name))),
      ...calendarEventToGoogleBody(wanted.copyWith({ exDates })),
      id,
    };
    await change.noteCreate(id, theirs ? undefined : record);
    const created = await there.create(body);
    if (created) return withNames(record, created, !theirs);
    // An earlier request has arrived, or it was deleted there.
    const found = await this.edit(place, { ...change, record }, id, true);
    if (found) return found;
    throw new GoogleStateError('Google 未返回日程 ID');
  }

  /** The part of a series that an event was, as Google has it by now. */
  private async originOf({ there }: Place, { record, previous }: SavedChange): Promise<GoogleFamily | null> {
    const others = this.othersOf(record);
    const whole = others.find(({ id }) => id === previous?.id);
    const family = familyOf(record.id);
    const series =
      whole ?? others.find(({ id, recurrenceId }) => recurrenceId === '' && familyOf(id) === family);
    const item = series && (await there.find(series.remoteId, '读取 Google 循环日程'));
    if (!series) return null;
    const found = item && item.status !== 'cancelled' ? await there.readFamily(item) : null;
    if (!whole || !previous) return found && { ...found, event: null };
    const event = found?.event && partThere(found.event, previous, whole);
    if (!found || !event) throw new DeletedThereError();
    return { ...found, event };
  }

  private async deleteIn(place: Place, { previous }: EventChange, remoteId: string): Promise<void> {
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

/** Guests who answer, for instance, or a day that was cancelled, change nothing that the user would miss. */
function isAsSeen(seen: CalendarEvent, item: JsonObject, theirs: CalendarEvent | null): boolean {
  const wanted = theirs ? withTheirDays(seen, theirs) : seen;
  return changesForGoogle({ item, theirs, wanted, changedDays: [] }) === null;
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
