import type { Clock } from '../../../base/time/clock.ts';
import type { CalendarAccount } from '../../../events/calendars/calendar_account.ts';
import type { CalendarCategory } from '../../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../../events/model/calendar_event.ts';
import { EventFile } from '../../../exchange/ics/edit/event_file.ts';
import { splitTurns } from '../../../exchange/ics/edit/split_turns.ts';
import { IcsWriter } from '../../../exchange/ics/write/ics_writer.ts';
import { isDingTalkServer } from '../../../exchange/ics/write/organizer.ts';
import type { FilePlace, OpenFile } from '../../sync/file_sender.ts';
import { calendarAddress, eventAddress, isInOtherCalendar } from '../addresses.ts';
import type { ServerFiles } from './server_files.ts';

/** A calendar with the files of its server. */
export interface CalendarAtServer {
  readonly account: CalendarAccount;
  readonly category: CalendarCategory;
  readonly files: ServerFiles;
}

/** How often a move is tried: others may move the file back again and again. */
const mostTries = 5;

/** The files of one calendar at a calendar server. */
export class CalDavPlace implements FilePlace {
  constructor(
    private readonly place: CalendarAtServer,
    private readonly clock: Clock,
  ) {}

  async open(name: string, uid: string, isMovedHere: boolean): Promise<OpenFile | null> {
    const { account, category } = this.place;
    const known = eventAddress(account, category, name);
    const here = isMovedHere ? await moveIntoCalendar(this.place, known, uid) : known;
    const found = await this.find(here, uid);
    if (found) return found;
    // Another program may have put the file into another calendar of the account.
    for (const { there, address } of otherPlaces(this.place, here)) {
      const elsewhere = address !== known && (await this.find(address, uid));
      if (!elsewhere) continue;
      if (isMovedHere) return this.find(await moveIntoCalendar(this.place, address, uid), uid);
      return { ...elsewhere, categoryId: there.category.id };
    }
    return null;
  }

  create(name: string, text: string): Promise<string | null> {
    return this.place.files.requestCreateEvent(this.addressOf(name), text);
  }

  update(file: OpenFile, text: string): Promise<string | null> {
    return this.place.files.requestUpdateEvent(this.addressOf(file.name), text, file);
  }

  remove({ name, etag }: OpenFile): Promise<boolean> {
    return this.place.files.requestDeleteEvent(this.addressOf(name), etag);
  }

  nameOfNew(uid: string): string {
    return new URL(addressOfNew(this.place, uid)).pathname;
  }

  newText(event: CalendarEvent): string {
    return new IcsWriter(this.clock).writeCalendarForAccount(event, this.place.account);
  }

  private addressOf(name: string): string {
    return eventAddress(this.place.account, this.place.category, name);
  }

  /** Reads the file at an address, if the event is in it: the address may be that of another event. */
  private async find(address: string, uid: string): Promise<OpenFile | null> {
    const file = await this.place.files.read(address);
    // Later days that follow a changed one have a uid of their own, but no file yet.
    const isThere = file && splitTurns(file.text).some(text => new EventFile(text).eventsOf(uid).length > 0);
    const { id: categoryId } = this.place.category;
    return isThere ? { ...file, name: new URL(address).pathname, categoryId } : null;
  }
}

/**
 * Moves an event, with its whole file, that the user has put into this calendar from another one of the account. Gives
 * its address there.
 */
async function moveIntoCalendar(place: CalendarAtServer, url: string, uid: string): Promise<string> {
  const targets = addressesAfterMove(place, url, uid);
  for (let tries = 0; tries < mostTries && targets.length > 0; tries++) {
    for (const target of targets) {
      if (await moveFile(place.files, { url, target, uid, isFirst: tries === 0 })) return target;
    }
    // Another machine may have put the file back meanwhile.
    if (!(await place.files.read(url))) break;
  }
  return addressInCalendar(place, url);
}

/** Moves a file. True when the event is at its new address, whoever has put it there. */
async function moveFile(
  files: ServerFiles,
  { url, target, uid, isFirst }: { url: string; target: string; uid: string; isFirst: boolean },
): Promise<boolean> {
  const answer = await files.move(url, target);
  if (answer === 'moved') return true;
  const copy = await files.read(target);
  const isThere = copy !== null && new EventFile(copy.text).eventsOf(uid).length > 0;
  const isTaken = copy !== null && !isThere;
  // Only for servers that cannot move: two machines that copy a file in both directions would delete it in both.
  const file = isTaken || (answer === 'gone' && isFirst) ? null : await files.read(url);
  if (!file) return isThere;
  const etag = copy
    ? await files.requestUpdateEvent(target, file.text, copy)
    : await files.requestCreateEvent(target, file.text);
  return etag !== null && files.requestDeleteEvent(url, file.etag);
}

/** Where the same file would lie in the other calendars of the account. */
function otherPlaces(place: CalendarAtServer, url: string) {
  return place.account.calendars
    .map(category => ({ ...place, category }))
    .map(there => ({ there, address: addressInCalendar(there, url) }))
    .filter(({ address }) => address !== url);
}

/** Where an event from another calendar may lie in this one: its file name may be that of another event here. */
function addressesAfterMove(place: CalendarAtServer, url: string, uid: string): readonly string[] {
  const target = addressInCalendar(place, url);
  return target === url ? [] : [...new Set([target, addressOfNew(place, uid)])];
}

/**
 * The address that a file has in this calendar. It stays as it is unless it lies in another calendar of the account.
 */
function addressInCalendar({ account, category }: CalendarAtServer, url: string): string {
  if (!isInOtherCalendar(account, category, url)) return url;
  return folderOf(account, category) + url.slice(url.lastIndexOf('/') + 1);
}

/** The address for a new file. */
function addressOfNew({ account, category }: CalendarAtServer, name: string): string {
  const ending = isDingTalkServer(account.url) ? '' : '.ics';
  return folderOf(account, category) + encodeURIComponent(name) + ending;
}

function folderOf(account: CalendarAccount, category: CalendarCategory): string {
  return calendarAddress(account, category).replace(/\/?$/, '/');
}
