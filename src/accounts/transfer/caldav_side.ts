import type { Clock } from '../../base/time/clock.ts';
import { xmlTag } from '../../base/xml/write_xml.ts';
import { valueAfterParameters } from '../../calendar_core/ics/properties.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';
import { editIcsText } from '../../exchange/ics/edit/edit_ics_text.ts';
import { EventFile } from '../../exchange/ics/edit/event_file.ts';
import type { IcsBlock } from '../../exchange/ics/edit/ics_block.ts';
import { parseIcsText } from '../../exchange/ics/read/read_ics.ts';
import { icsComponentIdentity } from '../../exchange/ics/write/component_identity.ts';
import { IcsWriter } from '../../exchange/ics/write/ics_writer.ts';
import { isDingTalkServer } from '../../exchange/ics/write/organizer.ts';
import { calendarAddress, eventAddress } from '../caldav/addresses.ts';
import { askServer, DavStatusError, davTag } from '../caldav/ask_server.ts';
import type { CalDavHttp } from '../caldav/caldav_http.ts';
import { children } from '../caldav/multistatus.ts';
import { type ServerFile, ServerFiles } from '../caldav/write/server_files.ts';
import { keepsRule } from './canonical_rule.ts';
import { compareTransferCopy } from './event_fingerprint.ts';
import { TransferError } from './transfer_error.ts';
import type { SideNeeds, TransferProviderAdapter, TransferState } from './transfer_side.ts';
import { type EventMarks, snapshotFromServer, type TransferSnapshot } from './transfer_snapshot.ts';

const rightsQuestion = davTag('d:propfind', xmlTag('d:prop', {}, xmlTag('d:current-user-privilege-set')));

/** A series lies in one file there, with its changed days: it comes and goes as a whole. */
export class CalDavSide implements TransferProviderAdapter {
  private readonly files: ServerFiles;

  constructor(
    private readonly http: CalDavHttp,
    private readonly clock: Clock,
    private readonly needs: SideNeeds,
  ) {
    this.files = new ServerFiles(http, needs.account, clock);
    const { protocol, hostname } = new URL(this.folder);
    // On this machine nobody listens between the two.
    if (protocol !== 'https:' && !/^(?:localhost|127\.[\d.]+|\[::1\])$/.test(hostname)) {
      throw new TransferError('日程迁移需要同一账号的 HTTPS 日历服务');
    }
  }

  async checkTransferPermissions({ forCreate = false, forDelete = false }): Promise<void> {
    const asked = { method: 'PROPFIND', url: this.folder, depth: 0, body: rightsQuestion } as const;
    const { resources } = await askServer(this.http, this.needs.account, asked).catch(error => {
      if (!(error instanceof DavStatusError) || error.status === 401) throw error;
      throw new TransferError('无法确认日历创建和删除权限，原日程已保留');
    });
    const privileges = resources[0]?.property('current-user-privilege-set')?.elements('privilege');
    const has = (...names: readonly string[]) =>
      privileges?.some(right => names.some(name => children(right, name).length > 0)) === true;
    if (forCreate && !has('all', 'write', 'bind')) throw new TransferError('目标日历没有创建权限，无法移动');
    if (forDelete && !has('all', 'write', 'unbind')) throw new TransferError('原日历没有删除权限，无法移动');
  }

  async readTransferSeries(
    remoteId: string,
    { allowMissing = false } = {},
  ): Promise<TransferSnapshot | null> {
    if (remoteId === '') throw new TransferError('请等待源日程完成同步后再移动');
    const { account, category } = this.needs;
    const file = await this.read(eventAddress(account, category, remoteId));
    if (!file && !allowMissing) throw new TransferError('读取 CalDAV 日程失败（404）');
    return file && readSeries(file, remoteId.split('#')[0] ?? '');
  }

  async createOrVerifyTargetCopy(copy: TransferSnapshot, state: TransferState): Promise<TransferSnapshot> {
    const path = this.folder + state.key + (isDingTalkServer(this.needs.account.url) ? '' : '.ics');
    const remoteId = new URL(path).pathname;
    let found = await this.readTransferSeries(remoteId, { allowMissing: true });
    if (!found) {
      if (state.values.created === true) {
        throw new TransferError('目标副本已被删除，原日程保留，请检查目标日历');
      }
      await state.keep({ path: remoteId });
      this.refuseWhenStopped();
      await this.create(path, this.textOf(copy));
      found = await this.readTransferSeries(remoteId);
    }
    if (found?.master.icsUid !== copy.master.icsUid) {
      throw new TransferError('目标迁移副本身份不匹配，原日程未删除');
    }
    compareTransferCopy(copy, found);
    await state.keep({ created: true });
    return found;
  }

  async verifyAndDeleteSource(noted: TransferSnapshot): Promise<boolean> {
    const { remoteId } = noted.master;
    const now = await this.readTransferSeries(remoteId, { allowMissing: true });
    this.refuseWhenStopped();
    if (!now?.hasVersionsOf(noted)) return !now;
    const { account, category } = this.needs;
    return this.files.requestDeleteEvent(
      eventAddress(account, category, remoteId),
      String(now.versions.etag),
    );
  }

  private get folder(): string {
    const { account, category } = this.needs;
    return calendarAddress(account, category).replace(/\/?$/, '/');
  }

  private async read(url: string): Promise<ServerFile | null> {
    this.refuseWhenStopped();
    try {
      return await this.files.read(url);
    } catch (error) {
      if (error instanceof DavStatusError) throw new TransferError(`读取 CalDAV 日程失败（${error.status}）`);
      throw error;
    }
  }

  /** Creates a file. One that is there already stays; it is read next. */
  private async create(url: string, text: string): Promise<void> {
    try {
      await this.files.requestCreateEvent(url, text);
    } catch (error) {
      if (!(error instanceof DavStatusError)) throw error;
      throw new TransferError(`目标创建未确认（${error.status}），原日程保留，重试会核对同一副本`);
    }
  }

  /**
   * The text of a copy. What comes from another calendar server brings all lines along, also those that the app does
   * not know.
   */
  private textOf({ master, members, versions, marks }: TransferSnapshot): string {
    if (typeof versions.ics === 'string') {
      const file = new EventFile(versions.ics);
      for (const block of file.events) block.setLines('UID', [`UID:${master.icsUid}`]);
      const text = file.toString();
      const { instant } = this.clock;
      return editIcsText(text, { previous: [], wanted: members, instant }) ?? text;
    }
    const file = new EventFile(new IcsWriter(this.clock).writeCalendarOfEvents(members));
    for (const [date, block] of blocksOf(file, master.icsUid)) writeMarks(block, marks.get(date));
    return file.toString().replace(/^PRODID:.*$/m, 'PRODID:-//CVCalendar//Transfer//CN');
  }

  private refuseWhenStopped(): void {
    if (this.needs.isStopped()) throw new TransferError('账号或权限已变化，移动已停止');
  }
}

/** Refuses what a copy could not keep. */
function readSeries({ text, etag }: ServerFile, href: string): TransferSnapshot {
  const file = new EventFile(text);
  refuseUntransferable(file, text);
  const { events, isWhole, singleDayRules } = parseIcsText(text, { keepsUntitled: true });
  if (!isWhole || events.length === 0) throw new TransferError('CalDAV 系列未能完整读取，原日程已保留');
  const masters = events.filter(({ recurrenceId }) => recurrenceId === '');
  const [master] = masters;
  if (singleDayRules > 0 || (master && !keepsRule(rulesOf(file, master), master))) {
    throw new TransferError('该重复规则不能完整转换，原日程已保留');
  }
  if (!master || masters.length > 1 || events.some(({ icsUid }) => icsUid !== master.icsUid)) {
    throw new TransferError('源资源包含多个独立日程，暂不能安全迁移');
  }
  if (etag === '') throw new TransferError('日历服务器未提供版本信息，无法安全迁移');

  const isAlone = events.length === 1;
  const named = (event: CalendarEvent) =>
    event.copyWith({ etag, remoteId: isAlone ? href : icsComponentIdentity(href, event) });
  const blocks = blocksOf(file, master.icsUid);
  return snapshotFromServer(
    'CalDAV',
    [master, ...events.filter(event => event !== master)].map(named),
    { etag, ics: text },
    ({ recurrenceIdDate }) => readMarks(blocks.get(recurrenceIdDate?.formatDateKey() ?? '')),
  );
}

function refuseUntransferable(file: EventFile, text: string): void {
  const has = (...names: readonly string[]) =>
    names.find(name => file.events.some(block => block.linesOf(name).length > 0));
  if (has('ATTENDEE', 'ORGANIZER') || /^METHOD:REQUEST/im.test(text)) {
    throw new TransferError('邀请或带参与人的日程暂不支持移动');
  }
  const hasRange = file.events.some(block =>
    block.linesOf('RECURRENCE-ID').some(line => /RANGE=THISANDFUTURE/i.test(line)),
  );
  const unsupported = has('RDATE', 'EXRULE', 'ATTACH', 'CONFERENCE') ?? (hasRange && 'RECURRENCE-ID.RANGE');
  if (!unsupported) return;
  console.warn(`[EventTransfer] unsupported_event_property=${unsupported}`);
  throw new TransferError('该日程包含暂不能完整迁移的规则、附件、会议或例外范围');
}

function rulesOf(file: EventFile, { icsUid: uid }: CalendarEvent): readonly string[] {
  return file.find({ uid, recurrenceId: '' })?.linesOf('RRULE') ?? [];
}

/** The components of a series, by the dates of its changed days; the series itself by "". */
function blocksOf(file: EventFile, uid: string): ReadonlyMap<string, IcsBlock> {
  const series = file.find({ uid, recurrenceId: '' });
  if (!series) return new Map();
  const days = file
    .changedDays(series)
    .flatMap(({ block, day }) => (block === series ? [] : [[day.formatDateKey(), block] as const]));
  return new Map([['', series], ...days]);
}

function readMarks(block: IcsBlock | undefined): EventMarks {
  const textOf = (name: string) => valueAfterParameters(block?.linesOf(name)[0] ?? '').toLowerCase();
  const privacy = textOf('CLASS');
  return {
    isFree: textOf('TRANSP') === 'transparent',
    privacy: privacy === 'private' || privacy === 'confidential' ? privacy : 'public',
  };
}

function writeMarks(block: IcsBlock, marks: EventMarks | undefined): void {
  if (marks?.isFree) block.setLines('TRANSP', ['TRANSP:TRANSPARENT']);
  if (marks && marks.privacy !== 'public') block.setLines('CLASS', [`CLASS:${marks.privacy.toUpperCase()}`]);
}
