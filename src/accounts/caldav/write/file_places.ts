import type { CalendarAccount } from '../../../events/calendars/calendar_account.ts';
import type { CalendarCategory } from '../../../events/calendars/calendar_category.ts';
import { EventFile } from '../../../exchange/ics/edit/event_file.ts';
import { isDingTalkServer } from '../../../exchange/ics/write/organizer.ts';
import { calendarAddress, eventAddress, isInOtherCalendar } from '../addresses.ts';
import type { ServerFile, ServerFiles } from './server_files.ts';

/** Where an event belongs. */
export interface Place {
  readonly account: CalendarAccount;
  readonly category: CalendarCategory;
  readonly files: ServerFiles;
}

/** Others may change a file again and again. */
export const mostTries = 5;

/** An event that the user has put into another calendar of the account goes there with its whole file. */
export async function moveIntoCalendar(place: Place, url: string, uid: string): Promise<string> {
  const targets = addressesAfterMove(place, url, uid);
  for (let tries = 0; tries < mostTries && targets.length > 0; tries++) {
    for (const target of targets) {
      if (await moveFile(place.files, { url, target, uid, isFirst: tries === 0 })) return target;
    }
    // Another machine may have put it back meanwhile.
    if (!(await place.files.read(url))) break;
  }
  return addressInCalendar(place, url);
}

/** True when the event is at its new address, whoever has put it there. */
async function moveFile(
  files: ServerFiles,
  { url, target, uid, isFirst }: { url: string; target: string; uid: string; isFirst: boolean },
): Promise<boolean> {
  const answer = await files.move(url, target);
  if (answer === 'moved') return true;
  const copy = await files.read(target);
  const isThere = copy !== null && new EventFile(copy.text).eventsOf(uid).length > 0;
  const isTaken = copy !== null && !isThere;
  // Two machines that copy it in both directions would delete it in both: only for servers that cannot move.
  const file = isTaken || (answer === 'gone' && isFirst) ? null : await files.read(url);
  if (!file) return isThere;
  const etag = copy
    ? await files.requestUpdateEvent(target, file.text, copy)
    : await files.requestCreateEvent(target, file.text);
  return etag !== null && files.requestDeleteEvent(url, file.etag);
}

/** Where the event is now: another program may have put it into another calendar of the account. */
export async function findFile(
  place: Place,
  known: string,
  uid: string,
): Promise<{ readonly url: string; readonly file: ServerFile | null }> {
  for (const url of [known, ...otherPlaces(place, known).map(({ address }) => address)]) {
    const file = await place.files.read(url);
    if (file && new EventFile(file.text).eventsOf(uid).length > 0) return { url, file };
  }
  return { url: known, file: null };
}

/** The same file in the other calendars of the account. */
export function otherPlaces(place: Place, url: string) {
  return place.account.calendars
    .map(category => ({ ...place, category }))
    .map(there => ({ there, address: addressInCalendar(there, url) }))
    .filter(({ address }) => address !== url);
}

/** Where an event from another calendar may lie in this one: its file name may be that of another event here. */
export function addressesAfterMove(place: Place, url: string, uid: string): readonly string[] {
  const target = addressInCalendar(place, url);
  return target === url ? [] : [...new Set([target, addressOfNew(place, uid, '')])];
}

/** The address itself unless it is that of another calendar. */
function addressInCalendar({ account, category }: Place, url: string): string {
  if (!isInOtherCalendar(account, category, url)) return url;
  return folderOf(account, category) + url.slice(url.lastIndexOf('/') + 1);
}

/** What was deleted there gets its old address, so that all machines of the user mean the same file. */
export function addressOfNew(place: Place, name: string, remoteId: string): string {
  const { account, category } = place;
  if (remoteId) return addressInCalendar(place, eventAddress(account, category, remoteId));
  const ending = isDingTalkServer(account.url) ? '' : '.ics';
  return folderOf(account, category) + encodeURIComponent(name) + ending;
}

function folderOf(account: CalendarAccount, category: CalendarCategory): string {
  return calendarAddress(account, category).replace(/\/?$/, '/');
}
