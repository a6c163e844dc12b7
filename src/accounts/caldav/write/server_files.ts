import type { Clock } from '../../../base/time/clock.ts';
import type { CalendarAccount } from '../../../events/calendars/calendar_account.ts';
import { isDingTalkServer } from '../../../exchange/ics/write/organizer.ts';
import { HttpError } from '../../../platform/http.ts';
import { DavStatusError } from '../ask_server.ts';
import type { CalDavHttp, DavAnswer } from '../caldav_http.ts';

export interface ServerFile {
  readonly text: string;
  /** Empty where the server does not tell one. */
  readonly etag: string;
}

type Headers = Readonly<Record<string, string>>;

const browserName =
  'Mozilla/5.0 (Windows NT 10.0; Win64; x64) AppleWebKit/537.36 (KHTML, like Gecko) Chrome/75.0.3770.100 Safari/537.36';
/** How long a busy server is left alone before each further try, in milliseconds. */
const busyWaits = [500, 750, 1125, 1687.5, 2531.25];

/** The files of a calendar server, one by one. What it refuses is a `DavStatusError`. */
export class ServerFiles {
  constructor(
    private readonly http: CalDavHttp,
    private readonly account: CalendarAccount,
    private readonly clock: Clock,
  ) {}

  /** Reads a file. Null when it is gone. */
  async read(url: string): Promise<ServerFile | null> {
    // A compressed answer has an etag of its own, by which nothing can be changed.
    const answer = await this.ask('GET', url, { 'accept-encoding': 'identity' });
    if (isGone(answer)) return null;
    const { text } = accepted(answer);
    // Half a file, written back, would be all that is left of it.
    if (!/^END:VCALENDAR\s*$/im.test(text)) throw new HttpError('closed', 'The file has broken off');
    return { text, etag: etagOf(answer) };
  }

  /** Stores a new file and gives its etag. Null when there is a file already. */
  requestCreateEvent(url: string, text: string): Promise<string | null> {
    return this.write(url, text, isDingTalkServer(url) ? {} : { 'if-none-match': '*' });
  }

  /** Stores a changed file and gives its new etag. Null when somebody has changed it since it was read. */
  requestUpdateEvent(url: string, text: string, { etag }: ServerFile): Promise<string | null> {
    return this.write(url, text, unchanged(etag));
  }

  /** Deletes a file. False when somebody has changed it. One that is gone already was to go. */
  async requestDeleteEvent(url: string, etag = ''): Promise<boolean> {
    const answer = await this.ask('DELETE', url, unchanged(etag));
    if (isMissed(answer)) return false;
    if (!isGone(answer)) accepted(answer);
    return true;
  }

  /** Moves a file. "refused": something is there already, or the server cannot do it. */
  async move(url: string, target: string): Promise<'moved' | 'gone' | 'refused'> {
    const answer = await this.ask('MOVE', url, { destination: target, overwrite: 'F' });
    if (isGone(answer)) return 'gone';
    return answer.status >= 200 && answer.status < 300 ? 'moved' : 'refused';
  }

  private async write(url: string, text: string, condition: Headers): Promise<string | null> {
    const headers = { 'content-type': 'text/calendar; charset=utf-8', ...condition };
    const answer = await this.ask('PUT', url, headers, text);
    return isMissed(answer) ? null : etagOf(accepted(answer));
  }

  private async ask(method: string, url: string, headers: Headers = {}, body?: string): Promise<DavAnswer> {
    const request = {
      method,
      url,
      headers: { ...headers, ...(isDingTalkServer(url) && { 'user-agent': browserName }) },
      ...(body !== undefined && { body }),
    };
    let answer = await this.http.send(request, this.account);
    for (const wait of busyWaits) {
      if (answer.status !== 503) break;
      await new Promise<void>(resolve => {
        this.clock.after(wait, resolve);
      });
      answer = await this.http.send(request, this.account);
    }
    return answer;
  }
}

/** The condition that a file is as it was read. There is none where the server tells no etag to compare. */
function unchanged(etag: string): Headers {
  return etag ? { 'if-match': etag } : {};
}

function accepted(answer: DavAnswer): DavAnswer {
  if (answer.status < 200 || answer.status > 299) throw new DavStatusError(answer.status);
  return answer;
}

function isGone({ status }: DavAnswer): boolean {
  return status === 404 || status === 410;
}

function isMissed({ status }: DavAnswer): boolean {
  return status === 412;
}

function etagOf({ headers }: DavAnswer): string {
  return headers.get('etag')?.[0] ?? '';
}
