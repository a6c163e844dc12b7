import { deviceKey } from '../../app_state/device_services.ts';
import { type CalendarAccountType, syncDataTypeCodes } from '../../app_state/enumerations.ts';
import type { Services } from '../../app_state/services.ts';
import { appSettingsKey } from '../../app_state/settings/app_settings.ts';
import { canonicalJson } from '../../base/text/canonical_json.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import { shortened } from '../../base/text/shortened.ts';
import { deviceTimeZone } from '../../base/time/device_zone.ts';
import { calendarMoveLockKey } from '../../cloud/calendar_move_lock.ts';
import { syncQueueManagerKey } from '../../cloud/queue/sync_queue_manager.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { isCloudSyncEnabledForDataType } from '../../cloud/sync_scopes.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { inStep } from '../../events/model/sync_record.ts';
import { seriesNeedsOf } from '../../events/operations/series_needs.ts';
import { singleDaysOf } from '../../events/operations/single_day_series.ts';
import {
  type EventSeriesContext,
  noLink,
  outsideLink,
  seriesLink,
  seriesUidOf,
} from '../../events/series/detached_exceptions.ts';
import { idFromSeries } from '../../events/series/series_family.ts';
import { eventManagerKey } from '../../events/store/event_manager.ts';
import { HttpError } from '../../platform/http.ts';
import { describeRefusal } from './describe_refusal.ts';
import { scheduleFingerprint, storeFingerprint, verifySourceSnapshot } from './event_fingerprint.ts';
import { accountIdentity, isMovableCategory, resolveTransferCategory } from './transfer_calendars.ts';
import { checkDaysInOrder, checkTargetCanHoldSeries } from './transfer_checks.ts';
import { TransferError } from './transfer_error.ts';
import { type NotedTransfer, TransferJournal, type TransferPlace } from './transfer_journal.ts';
import type { SideNeeds, TransferProviderAdapter } from './transfer_side.ts';
import { occurrenceWallStart, snapshotFromLocalEvents, TransferSnapshot } from './transfer_snapshot.ts';
import { userChanges } from './user_changes.ts';

type OpenSide = (needs: SideNeeds) => Promise<TransferProviderAdapter>;

/** Null: a calendar of the app's own. */
type Side = TransferProviderAdapter | null;

interface Sides {
  readonly from: Side;
  readonly to: Side;
}

interface Wish {
  readonly owner: string;
  readonly source: CalendarEvent;
  readonly edited: CalendarEvent;
  readonly from: TransferPlace;
  readonly to: TransferPlace;
}

/**
 * Moves events from one account to another. The copy stands and was read again before the source goes, and each step is
 * noted before it is taken: wherever the app ends, the next run finds the copy and goes on.
 */
export class EventTransfer {
  readonly journal: TransferJournal;
  /** Some moves go on once the cloud has their copies. */
  isWaitingForCloud = false;
  private readonly providers = new Map<CalendarAccountType, OpenSide>();
  private readonly active = new Set<string>();

  constructor(private readonly services: Services) {
    this.journal = new TransferJournal(services.get(deviceKey).databases);
  }

  addProvider(type: CalendarAccountType, open: OpenSide): void {
    this.providers.set(type, open);
  }

  /** The move of this event that was broken off. Fails while one is under way. */
  findUnfinished(sourceId: string): Promise<NotedTransfer | null> {
    const { owner } = this;
    return this.alone(owner, sourceId, () => this.journal.read(owner, sourceId));
  }

  /** Gives a move up: the event stays where it is. A copy of it may have been made. */
  giveUp(sourceId: string): Promise<void> {
    return this.journal.remove(this.owner, sourceId);
  }

  /**
   * `edited` is the event with what the user has changed, its new calendar among that. With `resume` a move that was
   * noted is finished as it was wished then. False: the event goes from its old calendar once the cloud has the new one.
   * Fails when it cannot be done; what the user reads is a `TransferError`.
   */
  async transferEvent(
    source: CalendarEvent,
    edited: CalendarEvent,
    { resume = false }: { readonly resume?: boolean } = {},
  ): Promise<boolean> {
    const { owner } = this;
    return this.alone(owner, source.id, async () => {
      const [from, to] = [this.placeOf(source.categoryId), this.placeOf(edited.categoryId)];
      const noted = await this.journal.read(owner, source.id);
      if (noted && (noted.from.identity !== from.identity || noted.to.identity !== to.identity)) {
        throw new TransferError('已有未完成的移动，请先选择原目标日历并重试');
      }
      if (noted && !resume && !isSame(noted.editor, edited)) {
        throw new TransferError('已有未完成的移动；请选择“继续上次移动”，使用上次确认的内容完成后再编辑');
      }
      return this.runOnceTold({ owner, source, edited, from, to }, noted);
    });
  }

  /** Goes on with moves that were broken off once their copies stood. Gives what the user has to hear. */
  async resumeTransfers(): Promise<readonly string[]> {
    const { owner } = this;
    const failures: string[] = [];
    this.isWaitingForCloud = false;
    for (const noted of await this.journal.listByOwner(owner)) {
      const isUnderWay = this.active.has(keyOf(owner, noted.sourceId));
      if (noted.phase === 'prepared' || isUnderWay || this.owner !== owner) continue;
      if (!this.hasBothCalendars(noted)) {
        // The event is where it can still be, and nobody could choose anything any more.
        await this.journal.remove(owner, noted.sourceId);
        continue;
      }
      if (noted.phase === 'waiting_cloud' && !(await this.canGoOn(noted))) continue;
      const [source = noted.editor] = noted.baseline;
      const { sourceId, editor: edited, from, to } = noted;
      try {
        await this.alone(owner, sourceId, () => this.runOnceTold({ owner, source, edited, from, to }, noted));
      } catch (error) {
        const text = describeRefusal(error);
        if (text !== null && text !== noted.state.told) {
          failures.push(`日程「${shortened(edited.title || '无标题', 20)}」的移动未完成：${text}`);
        }
        console.warn(`[EventTransfer] resume failed=${error instanceof Error ? error.name : error}`);
      }
    }
    return failures;
  }

  /** Moves that were begun belong to who has begun them. */
  private get owner(): string {
    const user = this.services.find(userManagerKey)?.currentUser;
    return user ? String(user.id) : 'local';
  }

  private async alone<T>(owner: string, sourceId: string, work: () => Promise<T>): Promise<T> {
    const key = keyOf(owner, sourceId);
    if (this.active.has(key)) throw new TransferError('该日程正在移动，请等待完成');
    this.active.add(key);
    try {
      return await work();
    } finally {
      this.active.delete(key);
    }
  }

  /** Notes why it has failed: the user hears of that once. */
  private async runOnceTold(wish: Wish, noted: NotedTransfer | null): Promise<boolean> {
    try {
      return await this.run(wish, noted);
    } catch (error) {
      const told = describeRefusal(error);
      const latest = told === null ? null : await this.journal.read(wish.owner, wish.source.id);
      if (latest && latest.state.told !== told) {
        await this.journal.write({ ...latest, state: { ...latest.state, told } });
      }
      throw error;
    }
  }

  private hasBothCalendars({ from, to }: NotedTransfer): boolean {
    const calendars = this.services.get(calendarAccountManagerKey);
    return [from, to].every(({ categoryId }) => calendars.findCalendarCategory(categoryId) !== null);
  }

  private async run(wish: Wish, noted: NotedTransfer | null): Promise<boolean> {
    const baseline = noted?.baseline ?? this.storedSeries(wish.source);
    const calendars = [wish.from.categoryId, wish.to.categoryId];
    const release = this.services.get(calendarMoveLockKey).acquire(
      calendars,
      baseline.map(({ id }) => id),
    );
    if (!release) throw new TransferError('此日历正在处理另一个移动，请稍后重试');
    try {
      if (noted?.phase === 'source_deleted') {
        await this.finish(noted);
        return true;
      }
      const isStopped = () => this.hasChanged(wish);
      const sides = {
        from: await this.openSide(wish.from, isStopped),
        to: await this.openSide(wish.to, isStopped),
      };
      const transfer = noted ?? (await this.prepare(wish, baseline, sides));
      return await this.perform(transfer, sides, isStopped);
    } finally {
      release();
    }
  }

  /** Prepares a move. Nothing is written anywhere but in the journal. */
  private async prepare(
    wish: Wish,
    baseline: readonly CalendarEvent[],
    sides: Sides,
  ): Promise<NotedTransfer> {
    const { source, edited, to } = wish;
    const [stored] = baseline;
    if (!stored || !isSame(stored, source)) throw new TransferError('源日程已被修改，请重新打开后移动');
    if (singleDaysOf(this.services, stored).length > 0) {
      throw new TransferError('其他账号的日历不支持这种重复方式，暂时不能移动');
    }
    if (stored.recurrenceId !== '' || seriesUidOf(stored) !== stored.icsUid) {
      throw new TransferError('请选择整个重复系列后移动');
    }
    const queue = this.services.get(syncQueueManagerKey);
    if (sides.from && baseline.some(({ id }) => queue.isWaiting('event', id))) {
      throw new TransferError('日程正在同步，请同步完成后再移动。');
    }
    await sides.from?.checkTransferPermissions({ forDelete: true });
    await sides.to?.checkTransferPermissions({ forCreate: true });
    const read = sides.from
      ? await sides.from.readTransferSeries(stored.remoteId)
      : snapshotFromLocalEvents(stored, this.context);
    if (!read || (sides.from && stored.etag !== '' && read.master.etag !== stored.etag)) {
      throw new TransferError('日程内容有更新，暂未移动。请先同步日历，再重新打开日程重试。');
    }
    const hasNewSchedule =
      canonicalJson(scheduleFingerprint(source)) !== canonicalJson(scheduleFingerprint(edited));
    if (read.exceptions.size > 0 && hasNewSchedule) {
      throw new TransferError('此系列含例外项，请先保存时间或重复规则的修改，再移动整个系列');
    }
    const key = crypto.randomUUID();
    const copy = this.copyOf(read, { ...wish, key, local: snapshotOf(baseline, this.context) });
    const account = this.accountOf(to);
    if (account) checkTargetCanHoldSeries(copy, account);
    if (account?.type === 'outlook') checkDaysInOrder(copy, this.context.expander);
    const transfer: NotedTransfer = {
      owner: wish.owner,
      sourceId: source.id,
      from: wish.from,
      to,
      phase: 'prepared',
      editor: edited,
      baseline,
      source: read,
      copy,
      state: { key },
    };
    await this.journal.write(transfer);
    return transfer;
  }

  /** What the other calendar is to hold. What only the app knows of an event comes from what is stored here. */
  private copyOf(
    read: TransferSnapshot,
    { source, edited, to, key, local }: Wish & { readonly key: string; readonly local: TransferSnapshot },
  ): TransferSnapshot {
    const type = this.accountOf(to)?.type;
    const isOutside = type !== 'local';
    const isVendor = type === 'google' || type === 'outlook';
    const zone = deviceTimeZone().name;
    const copied = (event: CalendarEvent, own: CalendarEvent | undefined) => {
      const { startTimezone, endTimezone, allDay } = event;
      const needsZone = isOutside && !allDay;
      return event.copyWith({
        ...noLink,
        id: idFromSeries(own?.id ?? source.id),
        categoryId: to.categoryId,
        remoteId: '',
        etag: '',
        googleSyncedRecurrenceFingerprint: null,
        ...(needsZone && {
          startTimezone: startTimezone || zone,
          endTimezone: endTimezone || startTimezone || zone,
        }),
        ...(own && {
          star: own.star,
          color: own.color,
          hasLocalReminderOverride: own.hasLocalReminderOverride,
        }),
        ...(own?.hasLocalReminderOverride && { reminders: own.reminders }),
        // These services cannot ring on an all-day event itself: such reminders stay on this device.
        ...(isVendor && ringsOnDay(event) && { hasLocalReminderOverride: true }),
        ...inStep,
      });
    };
    const changes = userChanges(source, edited);
    const master = copied(read.master, local.master).copyWith({ ...changes, icsUid: key });
    const exceptions = [...read.exceptions].map(([date, event]) => {
      const start = occurrenceWallStart(master, date);
      const link = isOutside ? outsideLink(master, start) : seriesLink(key, start);
      return [date, copied(event, local.exceptions.get(date)).copyWith(link)] as const;
    });
    return new TransferSnapshot(master, new Map(exceptions), read.versions, read.marks);
  }

  private async perform(noted: NotedTransfer, sides: Sides, isStopped: () => boolean): Promise<boolean> {
    let transfer = noted;
    const note = async (changes: Partial<NotedTransfer>) => {
      if (isStopped()) throw new TransferError('账号或权限已变化，移动进度已保留');
      transfer = { ...transfer, ...changes };
      await this.journal.write(transfer);
    };
    const isGone = await this.isSourceGone(transfer, sides.from);
    if (sides.to) {
      const key = String(transfer.state.key);
      const keep = (changes: JsonObject) => note({ state: { ...transfer.state, ...changes } });
      const state = {
        key,
        get values() {
          return transfer.state;
        },
        keep,
      };
      const found = await sides.to.createOrVerifyTargetCopy(transfer.copy, state);
      await note({ phase: 'target_ready', state: { ...transfer.state, stored: found.toJson() } });
    } else {
      await this.installLocally(transfer.copy);
      if (!this.isInCloud(transfer.copy)) {
        await note({ phase: 'waiting_cloud' });
        this.isWaitingForCloud = true;
        return false;
      }
      await note({ phase: 'target_ready' });
    }
    const isAsNoted = verifySourceSnapshot(transfer.baseline, { ...this.context, allowMissing: isGone });
    if (isStopped() || !isAsNoted) {
      throw new TransferError('源日程或账号已变化，原日程未删除，目标副本已保留');
    }
    if (sides.from && !isGone) await this.deleteSource(sides.from, transfer.source);
    await note({ phase: 'source_deleted' });
    await this.finish(transfer);
    return true;
  }

  /** Whether the cloud has the copy, where it is to have it: until then only the source is safe. */
  private isInCloud({ members }: TransferSnapshot): boolean {
    const users = this.services.find(userManagerKey);
    const settings = this.services.get(appSettingsKey);
    const isUsed = isCloudSyncEnabledForDataType(settings, syncDataTypeCodes.event);
    if (!isUsed || !users?.hasUsableCloudSession) return true;
    const events = this.services.get(eventManagerKey);
    return members.every(({ id }) => {
      const event = events.findStored(id);
      return !event?.needsCloudSync || event.remoteId !== '';
    });
  }

  /**
   * Whether a move that waits for the cloud can go on. It ends where the user has deleted the copy, and so wants the
   * event where it was.
   */
  private async canGoOn({ owner, sourceId, copy }: NotedTransfer): Promise<boolean> {
    if (!this.services.get(eventManagerKey).findStored(copy.master.id)) {
      await this.journal.remove(owner, sourceId);
      return false;
    }
    const isReady = this.isInCloud(copy);
    this.isWaitingForCloud ||= !isReady;
    return isReady;
  }

  private async deleteSource(from: TransferProviderAdapter, source: TransferSnapshot): Promise<void> {
    let isDeleted: boolean;
    try {
      isDeleted = await from.verifyAndDeleteSource(source);
    } catch (error) {
      if (error instanceof TransferError || error instanceof HttpError) throw error;
      const text = '日程已保存到目标日历，原日历中也暂时保留。请检查权限或网络后，选择同一目标日历重试。';
      throw new TransferError(text, { cause: error });
    }
    if (!isDeleted) throw new TransferError('源系列或例外已被修改，目标副本保留，请检查两处日程');
  }

  /**
   * Whether the source was deleted meanwhile, here or at its server: then the copy stays. Fails when it is not what was
   * noted.
   */
  private async isSourceGone({ baseline, source, sourceId }: NotedTransfer, from: Side): Promise<boolean> {
    if (verifySourceSnapshot(baseline, this.context)) return false;
    const { remoteId } = source.master;
    const isGone = from
      ? verifySourceSnapshot(baseline, { ...this.context, allowMissing: true }) &&
        (await from.readTransferSeries(remoteId, { allowMissing: true })) === null
      : !this.services.get(eventManagerKey).getEvent(sourceId);
    if (isGone) return true;
    throw new TransferError('源日程与上次移动记录不一致，移动已停止；原日程及已有目标副本会保留');
  }

  /** A calendar of the app's own has the copy before the source goes. */
  private async installLocally({ members }: TransferSnapshot): Promise<void> {
    await this.services.get(eventManagerKey).change(edit => {
      for (const event of members) if (!edit.getEvent(event.id)) edit.addEvent(event, { touch: false });
    });
  }

  /** Puts the copy in the place of the source, in one step, so that there are never two and never none. */
  private async finish(transfer: NotedTransfer): Promise<void> {
    const { owner, sourceId, from, to, baseline, copy, state } = transfer;
    const events = this.services.get(eventManagerKey);
    const stored = state.stored === undefined ? null : TransferSnapshot.fromJson(state.stored);
    const noted = snapshotOf(baseline, this.context);
    const isLocal = this.accountOf(from)?.type === 'local';
    await events.change(edit => {
      for (const [date, own] of entriesOf(copy)) {
        const read = stored && entryOf(stored, date);
        const pulled = read && events.findByRemoteIdInCategory(read.remoteId, to.categoryId);
        const id = pulled?.id ?? own.id;
        if (read && !pulled) edit.addEvent(installed(read, own, to), { sync: false, touch: false });
        // The copy gets what the user has changed while the event was on its way.
        const before = entryOf(noted, date);
        const now = before && edit.getEvent(before.id);
        if (!before || !now || isSame(before, now)) continue;
        const changes = userChanges(before, now);
        edit.saveEvent(id, event => event.copyWith(changes));
      }
      for (const { id } of baseline) if (edit.getEvent(id)) edit.deleteEvent(id, { sync: isLocal });
    });
    await this.journal.remove(owner, sourceId);
  }

  private storedSeries({ id }: CalendarEvent): readonly CalendarEvent[] {
    const stored = this.services.get(eventManagerKey).getEvent(id);
    return stored ? snapshotFromLocalEvents(stored, this.context).members : [];
  }

  private get context(): EventSeriesContext {
    const needs = seriesNeedsOf(this.services);
    return { ...needs, events: needs.events.events };
  }

  private placeOf(categoryId: string): TransferPlace {
    const calendars = this.services.get(calendarAccountManagerKey);
    return {
      categoryId,
      identity: accountIdentity(calendars, resolveTransferCategory(calendars, categoryId)),
    };
  }

  private accountOf({ categoryId }: TransferPlace): CalendarAccount | null {
    return this.services.get(calendarAccountManagerKey).accountOf(categoryId);
  }

  private async openSide(place: TransferPlace, isStopped: () => boolean): Promise<Side> {
    const calendars = this.services.get(calendarAccountManagerKey);
    const category = resolveTransferCategory(calendars, place.categoryId);
    const account = calendars.findAccount(category.accountId);
    if (!account || account.type === 'local') return null;
    const open = this.providers.get(account.type);
    if (!open) throw new TransferError('此账号当前不支持安全迁移日程');
    return open({ account, category, isStopped });
  }

  private hasChanged({ owner, from, to }: Wish): boolean {
    const calendars = this.services.get(calendarAccountManagerKey);
    const isSigningOut = this.services.find(userManagerKey)?.signingOut.value === true;
    if (isSigningOut || this.owner !== owner) return true;
    return [from, to].some(({ categoryId, identity }) => {
      const category = calendars.findCalendarCategory(categoryId);
      return (
        !category ||
        !isMovableCategory(calendars, category) ||
        accountIdentity(calendars, category) !== identity
      );
    });
  }
}

/** Whether an all-day event rings on the day itself, such as at nine in the morning. */
function ringsOnDay({ allDay, reminders }: CalendarEvent): boolean {
  return (
    allDay && reminders?.some(({ trigger }) => trigger.type === 'afterStart' && trigger.offset > 0) === true
  );
}

function keyOf(owner: string, sourceId: string): string {
  return `${owner}/${sourceId}`;
}

function isSame(one: CalendarEvent, other: CalendarEvent): boolean {
  return canonicalJson(storeFingerprint(one)) === canonicalJson(storeFingerprint(other));
}

/** The series comes first. */
function snapshotOf(baseline: readonly CalendarEvent[], context: EventSeriesContext): TransferSnapshot {
  const [series] = baseline;
  if (!series) throw new TransferError('源日程已被修改，请重新打开后移动');
  return snapshotFromLocalEvents(series, { ...context, events: baseline });
}

/** The series by "", its changed days by their dates. */
function entriesOf({ master, exceptions }: TransferSnapshot): readonly (readonly [string, CalendarEvent])[] {
  return [['', master], ...exceptions];
}

function entryOf({ master, exceptions }: TransferSnapshot, date: string): CalendarEvent | null {
  return date === '' ? master : (exceptions.get(date) ?? null);
}

/** The copy as its server has it, with what only the app knows. */
function installed(read: CalendarEvent, own: CalendarEvent, { categoryId }: TransferPlace): CalendarEvent {
  const { id, star, color, hasLocalReminderOverride, reminders } = own;
  return read.copyWith({
    id,
    categoryId,
    star,
    color,
    hasLocalReminderOverride,
    ...(hasLocalReminderOverride && { reminders }),
    ...inStep,
  });
}
