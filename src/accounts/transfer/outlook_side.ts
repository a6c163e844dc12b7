/*
 * Reads, copies and deletes events of one Outlook calendar through Graph. A copy is made in steps
 * that can be taken up again: its id is found or created, its excluded and changed days are
 * settled one after another, and the result is read back and compared with what was wanted. The id
 * and the settled days are kept in the transfer state, so a second run goes on with the same copy.
 * A source is read again before it is deleted, and stays when its versions are not those noted.
 */
import type { Services } from '../../app_state/services.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import { isJsonObject, type JsonObject } from '../../base/text/json_object.ts';
import { readList, textForm } from '../../base/text/stored_values.ts';
import type { DateTime } from '../../base/time/date_time.ts';
import { normalizeTimeZoneId } from '../../calendar_core/time/zone_names.ts';
import { CalendarEvent } from '../../events/model/calendar_event.ts';
import { outlookEventBody } from '../outlook/event_body.ts';
import { calendarPath, eventPath } from '../outlook/fetch_outlook_changes.ts';
import { Graph, GraphError, isGone } from '../outlook/graph.ts';
import { dayFromGraph, eventFromGraph, isSeries, seriesQuery } from '../outlook/graph_event.ts';
import { graphBodyPlainText } from '../outlook/plain_text.ts';
import { withRingingMinutes } from '../outlook/reminder_view.ts';
import { findSeriesDays, type SeriesDay } from '../outlook/series_days.ts';
import { changedDay, guardInstanceVersion } from './day_guard.ts';
import { compareTransferCopy } from './event_fingerprint.ts';
import { checkTransferableProviderEvent } from './transfer_checks.ts';
import { TransferError } from './transfer_error.ts';
import type { SideNeeds, TransferProviderAdapter, TransferState } from './transfer_side.ts';
import { busyAndPublic, type EventMarks, snapshotFromServer, TransferSnapshot } from './transfer_snapshot.ts';

/** A property by which a copy is found again when the answer to its creation was lost. */
const copyProperty = 'String {c1e11611-bd32-43f0-89cd-95dd9352a100} Name CVCalendarTransfer';
/**
 * The added fields are what the transfer checks and marksOf look at. A field that is not selected
 * arrives as undefined, which the checks take for "nothing there": without attendees here, an
 * invitation would pass as a plain event.
 */
const query = {
  ...seriesQuery,
  $select: `${seriesQuery.$select},attendees,isOrganizer,hasAttachments,isOnlineMeeting,sensitivity,showAs`,
};

/** Events in Outlook: a series has its days, and each is changed or cancelled alone. */
export class OutlookSide implements TransferProviderAdapter {
  private readonly path: string;

  constructor(
    private readonly services: Services,
    private readonly needs: SideNeeds,
  ) {
    this.path = calendarPath(needs.category.id);
  }

  async checkTransferPermissions(): Promise<void> {
    const { canEdit } = await this.graph.ask({ path: this.path, query: { $select: 'canEdit' } });
    // An answer without canEdit counts as read-only too.
    if (canEdit !== true) throw new TransferError('日历当前为只读，无法移动日程');
  }

  async readTransferSeries(
    remoteId: string,
    { allowMissing = false } = {},
  ): Promise<TransferSnapshot | null> {
    if (remoteId === '') throw new TransferError('请等待源日程完成同步后再移动');
    // This read alone asks for the ringing minutes, as its result is what a copy is made from. The
    // reads before a deletion and after a creation do without that extra step.
    const series = await this.read(remoteId, { rings: true });
    if (!series && !allowMissing) throw new TransferError('日历服务请求失败（404），原日程已保留');
    return series;
  }

  async createOrVerifyTargetCopy(copy: TransferSnapshot, state: TransferState): Promise<TransferSnapshot> {
    let id = textForm(state.values.id);
    // The order matters: first the id noted by an earlier run, then a search by key, and a new
    // event last. Creating before searching could leave two copies after a lost answer. The id is
    // kept before any day is touched, so a stop in between does not lose the copy.
    if (!id) {
      id = (await this.findCopy(state.key)) ?? (await this.create(copy, state.key));
      await state.keep({ id });
    }
    const known = await this.settleDays(copy, { id, state });
    const found = await this.read(id);
    if (!found) throw new TransferError('目标副本已被删除，原日程保留，请检查目标日历');
    // The comparison uses what settleDays gives back, not the copy itself: exclusions of days that
    // the series never had would not be told by the server and would look like a difference.
    compareTransferCopy(asOutlookTells(known), found);
    return found;
  }

  async verifyAndDeleteSource(noted: TransferSnapshot): Promise<boolean> {
    const { remoteId } = noted.master;
    const now = await this.read(remoteId);
    // Covers two cases at once. With nothing found, the condition holds and the answer is true,
    // since the source is gone already. With an event of other versions it is false, and nothing
    // is deleted.
    if (!now?.hasVersionsOf(noted)) return !now;
    const ifMatch = textForm(now.versions[remoteId]) ?? '';
    return this.write({ method: 'DELETE', path: eventPath(this.path, remoteId), ifMatch });
  }

  /** All requests of one of these share a time limit. */
  private get graph(): Graph {
    // Asked whenever a Graph is taken, so a stop between two steps ends the move before the next
    // step sends anything.
    if (this.needs.isStopped()) throw new TransferError('账号或权限已变化，移动已停止');
    return new Graph(this.services, this.needs.account);
  }

  private async findCopy(key: string): Promise<string | null> {
    const found = await this.graph.list({
      path: `${this.path}/events`,
      query: {
        $filter: `singleValueExtendedProperties/Any(p:p/id eq '${copyProperty}' and p/value eq '${key}')`,
        $select: 'id',
      },
    });
    // Two events with one key leave open which of them to go on with, so neither is taken. With
    // none, the answer is null and a new one is created.
    if (found.length > 1) throw new TransferError('无法唯一确认 Outlook 迁移副本');
    return textForm(found[0]?.id);
  }

  private async create({ master, marks }: TransferSnapshot, key: string): Promise<string> {
    // The marks of the series itself stand under the empty key, those of a changed day under its
    // date. The key goes along twice: as transactionId, by which Graph recognises a repeated
    // creation, and as the property that findCopy searches for.
    const body = {
      ...bodyOf(master, marks.get('')),
      transactionId: key,
      singleValueExtendedProperties: [{ id: copyProperty, value: key }],
    };
    const made = await this.graph.ask({ method: 'POST', path: `${this.path}/events`, body });
    const id = textForm(made.id);
    if (!id) throw new TransferError('Outlook 未返回目标日程标识');
    return id;
  }

  /** Gives the copy without the exclusions of days that its series does not have anyway. */
  private async settleDays(
    copy: TransferSnapshot,
    { id, state }: { readonly id: string; readonly state: TransferState },
  ): Promise<TransferSnapshot> {
    const { master, exceptions, marks } = copy;
    // One entry for each date to settle. An exception is entered after the exclusions, so for a
    // date in both its own original date counts.
    const dates = new Map<string, DateTime>();
    for (const date of master.exDates ?? []) dates.set(date.formatDateKey(), date);
    for (const [key, { recurrenceIdDate }] of exceptions)
      if (recurrenceIdDate) dates.set(key, recurrenceIdDate);
    if (dates.size === 0) return copy;
    const series = master.copyWith({ remoteId: id });
    // The series is read as the server now tells it, because its days can be found only once the
    // copy exists.
    const there = await this.graph.ask({ path: eventPath(this.path, id), query: seriesQuery });
    const days = await findSeriesDays(this.graph, this.path, { series, there, dates: [...dates.values()] });
    for (const date of dates.keys()) {
      // Read anew in each round. Taken once before the loop, it would lack the days settled since,
      // and each note would overwrite the one before it.
      const { done } = state.values;
      const settled = isJsonObject(done) ? done : {};
      const day = days.get(date);
      const wanted = exceptions.get(date) ?? null;
      // An excluded day needs no work when the series lacks it or has it cancelled already, as
      // after a run that stopped before its note. A wanted day that is missing is not skipped:
      // settleDay fails on it, so the source stays.
      if (settled[date] === true || (!wanted && day?.state !== 'usual' && day?.state !== 'changed')) continue;
      await this.settleDay(day, { date, wanted, marks: marks.get(date), series, state });
      // Noted after the change, never before: a stop between the two makes the next run look at
      // the day again, instead of taking an unchanged day for settled.
      await state.keep({ done: { ...settled, [date]: true } });
    }
    // A day that was cancelled is still among the found days and keeps its exclusion. If the
    // series runs on Mondays and a Tuesday is excluded, that Tuesday is not found and is dropped.
    const exDates = (master.exDates ?? []).filter(date => days.has(date.formatDateKey()));
    return new TransferSnapshot(master.copyWith({ exDates }), exceptions);
  }

  private async settleDay(
    day: SeriesDay | undefined,
    {
      date,
      wanted,
      marks,
      series,
      state,
    }: {
      readonly date: string;
      readonly wanted: CalendarEvent | null;
      readonly marks: EventMarks | undefined;
      readonly series: CalendarEvent;
      readonly state: TransferState;
    },
  ): Promise<void> {
    if (!day) throw new TransferError('无法确认目标重复实例，原系列已保留');
    if (day.state === 'cancelled') throw new TransferError('目标实例已被取消，原日程未删除');
    const path = eventPath(this.path, day.id);
    // Read just before the change, so that the content given to the guard and the version sent
    // with the write belong to the same state of the day.
    const item = await this.graph.find({ path });
    const found = item && dayFromGraph(this.emptyEvent, item, series);
    if (!found) throw new TransferError('无法确认目标重复实例，原系列已保留');
    const version = textForm(item['@odata.etag']) ?? '';
    // When the guard answers true, the day stays as it stands and no request is sent.
    if (await guardInstanceVersion(state, { date, version, wanted, found })) return;
    // The rule belongs to the series, so it is taken out of the body for a single day. Without a
    // wanted event the day is to be excluded, and is deleted.
    const { recurrence: _, ...body } = wanted ? bodyOf(wanted, marks) : {};
    const change = wanted ? { method: 'PATCH' as const, body } : { method: 'DELETE' as const };
    if (!(await this.write({ ...change, path, ifMatch: version }))) throw changedDay();
  }

  /** Changes or deletes an event. False when it is another one by now. What is gone already can be deleted. */
  private async write(request: {
    readonly method: 'PATCH' | 'DELETE';
    readonly path: string;
    readonly body?: JsonObject;
    readonly ifMatch: string;
  }): Promise<boolean> {
    try {
      await this.graph.ask(request);
      return true;
    } catch (error) {
      // Comes before the status check, so a deletion repeated after a lost answer still succeeds.
      // A PATCH of something gone throws, as nothing is left to hold the change.
      if (request.method === 'DELETE' && isGone(error)) return true;
      // 412 is the HTTP answer for an If-Match that no longer fits. Other failures go on to the
      // caller.
      if (!(error instanceof GraphError) || error.status !== 412) throw error;
      return false;
    }
  }

  /** Reads an event. Null when it is gone. */
  private async read(remoteId: string, { rings = false } = {}): Promise<TransferSnapshot | null> {
    const { graph, path } = this;
    const item = await graph.find({ path: eventPath(path, remoteId), query });
    if (!item) return null;
    // Comes before readDays, so a series that cannot be held costs no further requests.
    refuseUnheld(item);
    const days = isSeries(item) ? await this.readDays(item) : [];
    // The changed days are checked like the series, because one day may have guests or an
    // attachment of its own.
    for (const one of [item, ...days]) checkTransferableProviderEvent('outlook', one);
    const told = rings ? await withRingingMinutes(graph, [item, ...days]) : [item, ...days];
    const [series = item, ...changed] = told;
    const master = eventFromGraph(this.emptyEvent, { ...series, exceptionOccurrences: changed });
    if (!master) throw new TransferError('此 Outlook 重复规则暂不能完整转换');
    const events = changed.map(day => {
      const event = dayFromGraph(this.emptyEvent, day, master);
      if (!event) throw new TransferError('重复实例缺少原始日期');
      return event;
    });
    // Sorted, so two reads of the same cancelled days give the same list, in whatever order the
    // server names them. It is noted beside the version tags, which stand under the event ids.
    const cancelled = (readList(item.cancelledOccurrences) ?? []).map(String).sort(compareTexts);
    // Built from the items as fetched, not from those with ringing minutes, so tags and marks do
    // not depend on whether the minutes were asked for.
    const itemOf = new Map([item, ...days].map(one => [String(one.id), one]));
    const versions = [...itemOf].map(([id, one]) => [id, one['@odata.etag']]);
    return snapshotFromServer(
      'Outlook',
      [master, ...events],
      { cancelled, ...Object.fromEntries(versions) },
      ({ remoteId: id }) => marksOf(itemOf.get(id) ?? {}),
    );
  }

  /** Reads the days of a series that were changed alone, as whole events. */
  private async readDays(series: JsonObject): Promise<readonly JsonObject[]> {
    const { graph, path } = this;
    const listed = (readList(series.exceptionOccurrences) ?? []).filter(isJsonObject);
    // A long list comes in pages, and the first one arrives with the series itself.
    const more = textForm(series['exceptionOccurrences@odata.nextLink']);
    if (more) listed.push(...(await graph.list({ path: more })));
    const found = await graph.findAll(listed.map(({ id }) => eventPath(path, String(id))));
    // A day that was not found fails here as well: leaving it out would give a copy that lacks a
    // change of the user.
    return found.map(day => {
      if (day?.type === 'exception' && day.seriesMasterId === series.id) return day;
      throw new TransferError('Outlook 例外归属不一致');
    });
  }

  private get emptyEvent(): CalendarEvent {
    return new CalendarEvent({ categoryId: this.needs.category.id });
  }
}

/** Refuses what the app would read as something else than it is. */
function refuseUnheld(item: JsonObject): void {
  const { type, recurrence, originalStartTimeZone, isAllDay } = item;
  if (type === 'occurrence' || type === 'exception') throw new TransferError('请选择整个重复系列后移动');
  if (!isJsonObject(recurrence)) return;
  const { pattern, range } = recurrence;
  // Only a relative pattern is counted. Weekly on Monday and Tuesday gives an empty list and
  // passes, while "the first Monday or Tuesday of the month" gives two days and is refused.
  const days =
    isJsonObject(pattern) && /^relative/i.test(String(pattern.type)) ? readList(pattern.daysOfWeek) : [];
  if ((days?.length ?? 0) > 1) throw new TransferError('此 Outlook 组合周序规则暂不能完整转换');
  const zone = textForm(originalStartTimeZone) ?? '';
  if (zone.startsWith('tzone://')) {
    throw new TransferError('此重复系列使用无法完整转换的自定义时区，原系列已保留');
  }
  // The zone names are normalised before they are compared, so another spelling is no difference.
  // Days without a clock time, and ranges without a zone, have nothing to disagree about.
  const rangeZone = isJsonObject(range) ? textForm(range.recurrenceTimeZone) : null;
  if (isAllDay === true || !rangeZone || normalizeTimeZoneId(rangeZone) === normalizeTimeZoneId(zone)) return;
  throw new TransferError('此系列的重复范围与日程时区不同，当前无法完整转换，原系列已保留');
}

/**
 * A day without marks of its own is written as busy and public. Outlook says "normal" where the
 * marks say "public"; the other words are the same.
 */
function bodyOf(event: CalendarEvent, { isFree, privacy }: EventMarks = busyAndPublic): JsonObject {
  return {
    ...outlookEventBody(event),
    showAs: isFree ? 'free' : 'busy',
    sensitivity: privacy === 'public' ? 'normal' : privacy,
  };
}

/**
 * The way back from bodyOf. In read, checkTransferableProviderEvent comes first, so a value such
 * as "tentative" has been refused before it could turn into busy here.
 */
function marksOf({ showAs, sensitivity }: JsonObject): EventMarks {
  return {
    isFree: showAs === 'free',
    privacy: sensitivity === 'private' || sensitivity === 'confidential' ? sensitivity : 'public',
  };
}

/** The copy as Outlook will tell of it: notes come back without their looks. */
function asOutlookTells({ master, exceptions }: TransferSnapshot): TransferSnapshot {
  // Sends the notes through the same conversion that Graph bodies get, so both sides of the
  // comparison are plain text.
  const plain = (event: CalendarEvent) =>
    event.copyWith({ description: graphBodyPlainText({ content: event.description }) });
  return new TransferSnapshot(
    plain(master),
    new Map([...exceptions].map(([date, day]) => [date, plain(day)])),
  );
}
