import { deviceKey } from '../../../app_state/device_services.ts';
import { appSettingsKey } from '../../../app_state/settings/app_settings.ts';
import type { SendResult } from '../../../cloud/synced_kind.ts';
import { calendarAccountManagerKey } from '../../../events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { eventManagerKey } from '../../../events/store/event_manager.ts';
import { copyIcsText, hasNewsFor, removeFromIcsText } from '../../../exchange/ics/edit/edit_ics_text.ts';
import { refuseUnheldRepeat } from '../../../exchange/ics/edit/edit_repeat.ts';
import { type EventName, nameInFile } from '../../../exchange/ics/edit/event_file.ts';
import { IcsEditError } from '../../../exchange/ics/edit/ics_edit_error.ts';
import {
  componentOf,
  hasComponentMarker,
  icsComponentIdentity,
  stripComponentMarker,
} from '../../../exchange/ics/write/component_identity.ts';
import { IcsWriter } from '../../../exchange/ics/write/ics_writer.ts';
import { type FilePlace, FileSender } from '../../sync/file_sender.ts';
import { DeletedThereError, type EventChange, namesOf, type SavedChange } from '../../sync/linked_sender.ts';
import { nameNow, withoutSeries } from '../../sync/series_in_file.ts';
import { eventAddress } from '../addresses.ts';
import { DavStatusError } from '../ask_server.ts';
import { CalDavHttp } from '../caldav_http.ts';
import {
  addressesAfterMove,
  addressOfNew,
  findFile,
  mostTries,
  moveIntoCalendar,
  otherPlaces,
  type Place,
} from './file_places.ts';
import { type ServerFile, ServerFiles } from './server_files.ts';

const operationNames = { create: '创建', update: '更新', delete: '删除' } as const;

const refusals: Readonly<Record<number, string>> = {
  401: 'CalDAV认证失败（401）',
  403: '该日历为只读或服务器不支持写操作',
  405: '该日历为只读或服务器不支持写操作',
  409: '这个日历里已有同一个日程',
};

/** Writes what was changed here into the files of a calendar server, and leaves all else in them as it is. */
export class CalDavSender extends FileSender {
  private readonly http = new CalDavHttp(
    this.services.get(deviceKey).http,
    this.services.get(appSettingsKey),
  );

  protected save(change: SavedChange): Promise<SendResult<CalendarEvent>> {
    return this.attempt(change, place => this.saveIn(place, change));
  }

  protected delete(change: EventChange): Promise<SendResult<CalendarEvent>> {
    return this.attempt(change, async place => {
      // What was to go from a calendar that is read-only by now comes back.
      if (!place.category.isWritable) await this.fetchAnew(place);
      else for (const one of namesOf(change)) await this.deleteIn(place, change, one);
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
      const place = { account, category, files: new ServerFiles(this.http, account, this.clock) };
      const record = await work(place);
      console.info(`CalDAV ${operationNames[operation]}成功: ${id}`);
      return { isSent: true, record };
    } catch (error) {
      if (error instanceof IcsEditError) return { isSent: false, text: error.message };
      if (error instanceof DavStatusError) return refusalOf(error);
      throw error;
    }
  }

  private get clock() {
    return this.services.get(deviceKey).clock;
  }

  private async saveIn(place: Place, given: SavedChange): Promise<CalendarEvent> {
    const known = namesOf(given);
    const [remoteId = ''] = known;
    // A changed day that has lost its series stands alone there, which the next fetch tells.
    const isAlone = given.remoteId !== '' && !hasComponentMarker(given.remoteId);
    const record = isAlone ? given.record.copyWith({ recurrenceId: '' }) : given.record;
    const change = { ...given, record };
    const day = record.recurrenceId === '' ? componentOf(remoteId) : null;
    if (day?.recurrenceId) return this.takeOutOfSeries(place, change, remoteId, day);
    const found = (await this.editKnown(place, change, known)) ?? (await this.addDay(place, change));
    if (found) return found;
    if (this.wasThere(change)) throw new DeletedThereError();
    return this.create(place, change);
  }

  /** Null when the server does not have it any more. */
  private async editKnown(
    place: Place,
    change: SavedChange,
    known: readonly string[],
  ): Promise<CalendarEvent | null> {
    let saved: CalendarEvent | null = null;
    for (const one of known) saved ??= await this.edit(place, change, one);
    for (const one of known) saved ??= await this.editElsewhere(place, change, one);
    return saved;
  }

  /** Another program may have put it into another calendar of the account. Made anew, it would be there twice. */
  private async editElsewhere(
    place: Place,
    change: SavedChange,
    remoteId: string,
  ): Promise<CalendarEvent | null> {
    const { account, category } = place;
    const former = eventAddress(account, category, remoteId);
    const part = remoteId.slice(stripComponentMarker(remoteId).length);
    const isMovedHere = change.previous !== null && change.previous.categoryId !== category.id;
    for (const { there, address } of otherPlaces(place, former)) {
      if (there.category.id === category.id) continue;
      const saved = await this.edit(isMovedHere ? place : there, change, pathOf(address) + part);
      if (saved) return saved;
    }
    return null;
  }

  /** A changed day that goes into another calendar alone gets a file of its own. */
  private async takeOutOfSeries(
    place: Place,
    change: SavedChange,
    remoteId: string,
    day: EventName,
  ): Promise<CalendarEvent> {
    const known = eventAddress(place.account, place.category, remoteId);
    const { url, file } = await findFile(place, known, day.uid);
    const { previous, firstCreate } = change;
    // It may have got the uid of its series from an answer that came after it had left.
    const record = change.record.copyWith({ icsUid: '' });
    const alone = { ...change, record, remoteId: '', previous: null };
    const former = (previous ?? record).copyWith({ icsUid: day.uid, recurrenceId: day.recurrenceId });
    const { instant } = this.clock;
    const copy = file && copyIcsText(file.text, { previous: former, record, instant });
    // An earlier request may have made it.
    const found = firstCreate && (await this.editKnown(place, alone, [firstCreate]));
    const saved = found || (await this.create(place, alone, copy));
    await this.deletePart(place, url, day);
    return saved;
  }

  /** Null when the server does not have it any more. */
  private async edit(place: Place, change: SavedChange, remoteId: string): Promise<CalendarEvent | null> {
    const { files } = place;
    const { record } = change;
    const { uid } = nameInFile(record);
    const known = await moveIntoCalendar(place, eventAddress(place.account, place.category, remoteId), uid);
    for (let tries = 0; tries < mostTries; tries++) {
      const { name: url, file } = await this.openFile(filesIn(place), known, uid);
      const text = file && (await this.editFile(file.text, change));
      if (!file || text === null) return null;
      const etag = text === file.text ? file.etag : await files.requestUpdateEvent(url, text, file);
      if (etag === null) continue;
      // What somebody else has changed since is still to be fetched.
      const isKnown = file.etag === record.etag;
      return withNames(record, pathOf(url), isKnown ? etag : '', hasComponentMarker(remoteId));
    }
    throw new DavStatusError(412);
  }

  /** A changed day lies in the file of its series. Null when that is not there. */
  private async addDay(place: Place, change: SavedChange): Promise<CalendarEvent | null> {
    const { record, series, noteCreate } = change;
    if (record.recurrenceId === '') return null;
    const { uid } = nameInFile(record);
    const others = this.othersOf(record).filter(other => nameInFile(other).uid === uid);
    const known = (series ?? others[0])?.remoteId;
    if (!known) return null;
    const remoteId = icsComponentIdentity(stripComponentMarker(known), record);
    await noteCreate(remoteId);
    return this.edit(place, change, remoteId);
  }

  private async create(
    place: Place,
    change: SavedChange,
    copy: string | null = null,
  ): Promise<CalendarEvent> {
    const { files } = place;
    const isDay = change.record.recurrenceId !== '';
    const record = isDay ? withoutSeries(change.record) : change.record;
    refuseUnheldRepeat(record);
    const url = addressOfNew(place, isDay ? record.icsUid : record.id, isDay ? '' : change.remoteId);
    const read = async (id: string) => {
      const address = eventAddress(place.account, place.category, id);
      return (await this.openFile(filesIn(place), address, componentOf(id)?.uid ?? '')).file;
    };
    const copied = copy ?? (await this.copyOfSeries({ ...change, record }, read, this.clock.instant));
    const text = copied ?? new IcsWriter(this.clock).writeCalendarForAccount(record, place.account);
    await change.noteCreate(pathOf(url), copied ? undefined : record);
    const etag = await files.requestCreateEvent(url, text);
    // That it stands alone, or what else a copy says, is still to be read.
    if (etag !== null) return withNames(record, pathOf(url), isDay || copied ? '' : etag);
    // An earlier request has arrived.
    const found = await this.edit(place, { ...change, record }, pathOf(url));
    if (found) return found;
    // Another event has taken the old address.
    if (change.remoteId) return this.create(place, { ...change, remoteId: '' });
    throw new DavStatusError(412);
  }

  private async deleteIn(place: Place, { id, previous }: EventChange, remoteId: string): Promise<void> {
    const url = eventAddress(place.account, place.category, remoteId);
    const component = componentOf(remoteId);
    if (component) {
      await this.deletePart(place, url, component);
    } else if (!(await this.deleteFile(place, url, previous))) {
      // Whoever deleted it has not seen what it is now.
      await this.fetchAnew(place);
      return;
    }
    // It may have been on its way into another calendar.
    const name = component ?? (previous ? nameInFile(previous) : { uid: id, recurrenceId: '' });
    for (const address of addressesAfterMove(place, url, name.uid)) {
      await this.deletePart(place, address, name);
    }
  }

  /** False when it has news that whoever has deleted it has not seen. */
  private async deleteFile({ files }: Place, url: string, seen: CalendarEvent | null): Promise<boolean> {
    let etag = seen?.etag ?? '';
    for (let tries = 0; tries < mostTries; tries++) {
      if (await files.requestDeleteEvent(url, etag)) return true;
      const file = await files.read(url);
      if (!file) return true;
      if (!seen || hasNewsFor(file.text, seen)) return false;
      etag = file.etag;
    }
    throw new DavStatusError(412);
  }

  /** All that its calendar has comes with the next refresh. */
  private fetchAnew({ account, category }: Place): Promise<void> {
    return this.services.get(calendarAccountManagerKey).updateAccount(account.id, account => {
      const calendars = account.calendars.map(calendar =>
        calendar.id === category.id ? calendar.copyWith({ ctag: null }) : calendar,
      );
      return account.copyWith({ calendars });
    });
  }

  /** Of a series, or one of its days. */
  private async deletePart(place: Place, known: string, name: EventName): Promise<void> {
    const { files } = place;
    for (let tries = 0; tries < mostTries; tries++) {
      const { name: url, file } = await this.openFile(filesIn(place), known, name.uid);
      if (!file) return;
      const current = nameNow(file.text, name, this.services.get(eventManagerKey).events);
      const text = current && removeFromIcsText(file.text, current, this.clock.instant);
      if (!current || text === file.text) return;
      const isDone =
        text === null
          ? await files.requestDeleteEvent(url, file.etag)
          : (await files.requestUpdateEvent(url, text, file)) !== null;
      if (isDone) return;
    }
    throw new DavStatusError(412);
  }
}

function filesIn(place: Place): FilePlace<ServerFile> {
  const { files } = place;
  return {
    read: url => files.read(url),
    create: (url, text) => files.requestCreateEvent(url, text),
    update: (url, text, file) => files.requestUpdateEvent(url, text, file),
    nameOfNew: uid => addressOfNew(place, uid, ''),
  };
}

/** By which the server knows it from now on. */
function withNames(record: CalendarEvent, href: string, etag: string, isPart = false): CalendarEvent {
  const named = record.copyWith({ icsUid: nameInFile(record).uid, etag });
  return named.copyWith({ remoteId: isPart ? icsComponentIdentity(href, named) : href });
}

function pathOf(url: string): string {
  return new URL(url).pathname;
}

function refusalOf({ status }: DavStatusError): SendResult<CalendarEvent> {
  return { isSent: false, code: status, text: refusals[status] ?? `CalDAV接口错误: ${status}` };
}
