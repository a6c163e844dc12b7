/*
 * Reads, copies and deletes Google events for a move between calendars. Source and target are both
 * read through readTransferSeries, which turns a series and its listed days into one snapshot, so
 * the two can be compared like for like. The target is built in steps that can be repeated: an id
 * derived from the transfer key, a tag on the event and a note in the transfer state let a later
 * run pick up the same copy. The source is deleted by a separate call, which first reads it again
 * and compares versions with the snapshot noted earlier.
 */
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { icsComponentIdentity } from '../../exchange/ics/write/component_identity.ts';
import { readGoogleEvents, recurrenceLines } from '../google/event_from_google.ts';
import { calendarEventToGoogleBody } from '../google/event_to_google.ts';
import { readGoogleCalendar } from '../google/google_calendars.ts';
import { GoogleEvents } from '../google/google_events.ts';
import type { GoogleRequests } from '../google/google_requests.ts';
import { keepsRule } from './canonical_rule.ts';
import { changedDay, guardInstanceVersion } from './day_guard.ts';
import { compareTransferCopy } from './event_fingerprint.ts';
import { checkTransferableProviderEvent } from './transfer_checks.ts';
import { TransferError } from './transfer_error.ts';
import type { SideNeeds, TransferProviderAdapter, TransferState } from './transfer_side.ts';
import {
  busyAndPublic,
  type EventMarks,
  exclusionsForCopy,
  snapshotFromServer,
  type TransferSnapshot,
} from './transfer_snapshot.ts';

/** Events at Google: a series and its changed days are events of their own there. */
export class GoogleSide implements TransferProviderAdapter {
  private readonly there: GoogleEvents;

  constructor(
    private readonly requests: GoogleRequests,
    private readonly needs: SideNeeds,
  ) {
    const { account, category, isStopped } = needs;
    this.there = new GoogleEvents(requests, account, category.id, isStopped);
  }

  async checkTransferPermissions(): Promise<void> {
    const { accessRole } = await this.readCalendar();
    if (accessRole === 'owner' || accessRole === 'writer') return;
    throw new TransferError('日历当前为只读，无法移动日程');
  }

  /**
   * A cancelled event counts as missing, since Google can still return a deleted event with that
   * status. Missing gives null under allowMissing and otherwise throws, so a caller without the
   * flag doesn't have to treat null as a deleted source.
   */
  async readTransferSeries(
    remoteId: string,
    { allowMissing = false } = {},
  ): Promise<TransferSnapshot | null> {
    if (remoteId === '') throw new TransferError('请等待源日程完成同步后再移动');
    const item = await this.there.find(remoteId, '读取 Google 日程');
    if (item && item.status !== 'cancelled') return this.readSeries(item);
    if (allowMissing) return null;
    throw new TransferError('日历服务请求失败（404），原日程已保留');
  }

  async createOrVerifyTargetCopy(copy: TransferSnapshot, state: TransferState): Promise<TransferSnapshot> {
    // The same key gives the same id on each run: key "1a-2b" becomes "c1a2b". A retry therefore
    // finds the copy made earlier instead of adding a second one.
    const id = `c${state.key.replaceAll('-', '')}`;
    const found = await this.there.find(id, '读取 Google 日程');
    const isGone = !found || found.status === 'cancelled';
    // Creation goes ahead only if nothing is found and no creation was noted. A cancelled copy, or
    // a missing one that was noted as created, means it was removed since, and the move stops
    // rather than bring it back.
    if (isGone && (found || state.values.created === true)) {
      throw new TransferError('目标副本已被删除，原日程保留，请检查目标日历');
    }
    const item = found ?? (await this.create(id, copy, state.key));
    // An event under the expected id is accepted only if its private tag carries this transfer's
    // key. This also checks an event that was just created.
    const { private: tags } = isJsonObject(item.extendedProperties) ? item.extendedProperties : {};
    if (!isJsonObject(tags) || tags.cvTransfer !== state.key) {
      throw new TransferError('目标迁移副本身份不匹配，原日程未删除');
    }
    // Noted before the days are settled, so that if a later step fails, the next run knows the
    // copy once existed.
    if (state.values.created !== true) await state.keep({ created: true });
    // Changed days can be written only once the series exists, because each is looked up as an
    // instance of it.
    for (const [date, day] of copy.exceptions) {
      await this.settleDay(id, date, { day, marks: copy.marks.get(date), state });
    }
    // The copy is read back from the server and compared as stored there, not as sent.
    const read = await this.readTransferSeries(id);
    if (!read) throw new TransferError('目标迁移副本身份不匹配，原日程未删除');
    compareTransferCopy(copy, read);
    return read;
  }

  async verifyAndDeleteSource(noted: TransferSnapshot): Promise<boolean> {
    const { remoteId, etag } = noted.master;
    const now = await this.readTransferSeries(remoteId, { allowMissing: true });
    // True means the source is gone, including when it was gone already. If versions differ from
    // the noted ones, the delete isn't sent and the result is false.
    return !now || (now.hasVersionsOf(noted) && (await this.there.delete(remoteId, etag)));
  }

  private async create(id: string, { master, exceptions, marks }: TransferSnapshot, key: string) {
    const exDates = exclusionsForCopy(master, exceptions);
    // The marks under the empty key belong to the series itself; those of changed days are kept
    // under their dates.
    const body = {
      ...bodyOf(master.copyWith({ exDates }), marks.get('')),
      id,
      extendedProperties: { private: { cvTransfer: key } },
    };
    // An earlier request may have arrived.
    const item = (await this.there.create(body)) ?? (await this.there.find(id, '读取 Google 日程'));
    if (!item) throw new TransferError('目标迁移副本身份不匹配，原日程未删除');
    return item;
  }

  private async settleDay(
    seriesId: string,
    date: string,
    { day, marks, state }: { day: CalendarEvent; marks: EventMarks | undefined; state: TransferState },
  ): Promise<void> {
    const id = await this.there.idOf(icsComponentIdentity(seriesId, day));
    const item = id === null ? null : await this.there.find(id, '读取 Google 循环日程');
    const found = item && (await this.there.read(item));
    if (!item || !found) throw new TransferError('目标实例内容不完整');
    // An item without an etag gets an empty version, so the guard still receives a string.
    const version = textForm(item.etag) ?? '';
    // A true result from the guard ends the work on this day without an update.
    if (await guardInstanceVersion(state, { date, version, wanted: day, found })) return;
    // Recurrence belongs to the series, so it is taken out of the body for a single day. The rest
    // is laid over the item just read, which keeps server fields the body doesn't set.
    const { recurrence: _, ...body } = bodyOf(day, marks);
    if (await this.there.update({ ...item, ...body }, '更新 Google 日程')) return;
    throw changedDay();
  }

  private async readSeries(item: JsonObject): Promise<TransferSnapshot> {
    if (item.recurringEventId) throw new TransferError('请选择整个重复系列后移动');
    const lines = recurrenceLines(item.recurrence);
    // Just RRULE and EXDATE lines pass. A series with an RDATE line, for example, is refused here
    // before anything is copied from it.
    if (lines.some(line => !/^(?:RRULE:|EXDATE[;:])/i.test(line))) throw unheldRule();
    // The usual reminders are read as the event's own: in another calendar they would be others.
    const { defaultReminders, timeZone } = await this.readCalendar();
    const defaults = readList(defaultReminders) ?? [];
    // An event without recurrence lines has no days to list, which saves the request.
    const days = lines.length > 0 ? await this.there.listDays(item) : [];
    const items = [item, ...days].map(one => withReminders(one, defaults));
    for (const one of items) if (one.status !== 'cancelled') checkTransferableProviderEvent('google', one);
    const { category } = this.needs;
    const events = await readGoogleEvents(items, {
      categoryId: category.id,
      today: this.requests.today,
      timeZone: textForm(timeZone),
    });
    // The series was put first in the items, and the first event read is taken as the master; keep
    // that order.
    const [master] = events;
    const rules = lines.filter(line => /^RRULE:/i.test(line));
    if (!master || !keepsRule(rules, master)) throw unheldRule();
    const itemOf = new Map(items.map(one => [String(one.id), one]));
    // Default reminders are merged into the items above, so they are recorded beside the etags as
    // part of what was read.
    const versions = { defaults, ...Object.fromEntries(items.map(({ id, etag }) => [String(id), etag])) };
    return snapshotFromServer('Google', events, versions, ({ remoteId }) =>
      marksOf(itemOf.get(remoteId) ?? {}),
    );
  }

  private readCalendar(): Promise<JsonObject> {
    const { account, category } = this.needs;
    return readGoogleCalendar(this.requests, account, category.id);
  }
}

function unheldRule(): TransferError {
  return new TransferError('该重复规则暂不能完整转换，原日程已保留');
}

/**
 * Order matters in this literal. The empty reminders come first and give way to any the converted
 * event brings, while transparency and visibility come last and override it. Without marks the
 * event is written as busy and public.
 */
function bodyOf(event: CalendarEvent, { isFree, privacy }: EventMarks = busyAndPublic): JsonObject {
  return {
    reminders: { useDefault: false, overrides: [] },
    ...calendarEventToGoogleBody(event),
    transparency: isFree ? 'transparent' : 'opaque',
    visibility: privacy === 'public' ? 'default' : privacy,
  };
}

/**
 * Reverses the mapping in bodyOf: "public" is written as "default", and anything but "private" or
 * "confidential" reads back as "public", so a round trip keeps the privacy.
 */
function marksOf({ transparency, visibility }: JsonObject): EventMarks {
  return {
    isFree: transparency === 'transparent',
    privacy: visibility === 'private' || visibility === 'confidential' ? visibility : 'public',
  };
}

/**
 * Returns a changed copy and leaves the item passed in as it was. Items with reminders of their
 * own come back untouched.
 */
function withReminders(item: JsonObject, defaults: readonly unknown[]): JsonObject {
  const { useDefault } = isJsonObject(item.reminders) ? item.reminders : {};
  return useDefault === true ? { ...item, reminders: { useDefault: false, overrides: defaults } } : item;
}
