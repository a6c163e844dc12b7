import { randomUUID } from 'node:crypto';
import type { ServerAddresses } from '../../src/platform/device.ts';
import {
  dayIdOf,
  dayOf,
  type GoogleEvent,
  type GoogleTime,
  instantOf,
  isSameTime,
  normalTime,
  startsOf,
} from './google_events.ts';
import { SignInStandIn } from './sign_in_stand_in.ts';
import type { StandInAnswer, StandInRequest } from './stand_in.ts';

interface Calendar {
  /** The calendar as the list has it. */
  readonly entry: Readonly<Record<string, unknown>>;
  readonly events: Map<string, GoogleEvent>;
}

/** An event as another program writes it. */
type NewEvent = Omit<GoogleEvent, 'id'> & { readonly id?: string };

const timeZone = 'Asia/Shanghai';
const reasons: Readonly<Record<number, string>> = {
  400: 'invalid',
  401: 'authError',
  403: 'userRateLimitExceeded',
  404: 'notFound',
  409: 'duplicate',
  410: 'fullSyncRequired',
  412: 'conditionNotMet',
  429: 'rateLimitExceeded',
};
/** Fields that only Google sets, whatever a program says of them. */
const readOnly = [
  'id',
  'iCalUID',
  'kind',
  'created',
  'creator',
  'organizer',
  'htmlLink',
  'recurringEventId',
  'originalStartTime',
];

class Refusal extends Error {
  constructor(
    readonly status: number,
    message = '',
  ) {
    super(message);
  }
}

/** Google's calendars, as far as the app asks for them, with the page on which the user signs in. */
export class GoogleServer extends SignInStandIn {
  readonly user = 'lin@example.com';
  /** How many events a page of a list has. */
  pageSize = 2500;
  defaultReminders: readonly object[] = [{ method: 'popup', minutes: 30 }];
  private readonly calendars = new Map<string, Calendar>();
  /** Rises with each change: an event's version, and where a list ended. */
  private version = 1;
  private oldestSyncToken = 0;

  static start({ port = 0 } = {}): Promise<GoogleServer> {
    const server = new GoogleServer();
    server.makeCalendar(server.user, { primary: true });
    return server.listen(port);
  }

  /** The addresses that the app has to be told. */
  get addresses(): ServerAddresses {
    const { url } = this;
    return {
      googleClientId: 'corvel',
      googleSignIn: `${url}/o/oauth2/v2/auth`,
      googleToken: `${url}/token`,
      googleApi: url,
    };
  }

  makeCalendar(id: string, entry: Calendar['entry'] = {}): void {
    const full = { id, summary: id, accessRole: 'owner', backgroundColor: '#16a765', timeZone, ...entry };
    this.calendars.set(id, { entry: full, events: this.calendars.get(id)?.events ?? new Map() });
  }

  removeCalendar(id: string): void {
    this.calendars.delete(id);
  }

  /** Writes as another program of the user's: a new event, or changes of one that is there. */
  put(event: NewEvent, calendarId = this.user): GoogleEvent {
    const { events } = this.calendarOf(calendarId);
    const id = event.id ?? randomUUID().replaceAll('-', '');
    const known = events.get(id) ?? this.findDay(calendarId, id);
    return this.store(calendarId, { iCalUID: `${id}@google.com`, ...known, ...event, id });
  }

  /** All events, also deleted ones. */
  all(calendarId = this.user): readonly GoogleEvent[] {
    return [...this.calendarOf(calendarId).events.values()];
  }

  list(calendarId = this.user): readonly GoogleEvent[] {
    return this.all(calendarId).filter(({ status }) => status !== 'cancelled');
  }

  /** All that the user sees there: each day of a series for itself. */
  days(calendarId = this.user): readonly GoogleEvent[] {
    const events = this.list(calendarId).filter(({ recurringEventId }) => !recurringEventId);
    return events
      .flatMap(event => (event.recurrence ? this.daysOf(calendarId, event.id) : event))
      .filter(({ status }) => status !== 'cancelled');
  }

  find(summary: string, calendarId = this.user): GoogleEvent | undefined {
    return this.list(calendarId).find(event => event.summary === summary);
  }

  /** The day of a series that begins then, whoever has changed it. */
  dayAt(seriesId: string, originalStart: string, calendarId = this.user): GoogleEvent | undefined {
    return this.daysOf(calendarId, seriesId).find(({ originalStartTime }) =>
      isSameTime(originalStartTime, timeFromText(originalStart)),
    );
  }

  /** Changes one day of a series alone, given by its usual start. */
  changeDay(seriesId: string, originalStart: string, changes: Omit<NewEvent, 'id'>): GoogleEvent {
    const day = this.dayAt(seriesId, originalStart);
    if (!day) throw new Error(`${seriesId} has no day that begins ${originalStart}`);
    return this.put({ ...day, ...changes });
  }

  delete(id: string, calendarId = this.user): void {
    const event = this.findEvent(calendarId, id);
    this.store(calendarId, { ...event, status: 'cancelled' });
    for (const day of this.exceptionsOf(calendarId, id))
      this.store(calendarId, { ...day, status: 'cancelled' });
  }

  endSyncTokens(): void {
    this.oldestSyncToken = ++this.version;
  }

  protected override refuse(status: number, message = ''): StandInAnswer {
    const reason = reasons[status] ?? 'backendError';
    return {
      status,
      headers: status === 429 ? { 'retry-after': '1' } : {},
      body: { error: { code: status, message, errors: [{ domain: 'global', reason, message }] } },
    };
  }

  protected override answer(request: StandInRequest): StandInAnswer {
    const { pathname } = request.url;
    if (pathname === '/o/oauth2/v2/auth') return this.showSignIn(request.url);
    if (pathname === '/token') return this.answerTokens(new URLSearchParams(request.body));
    if (pathname === '/list')
      return { status: 200, body: [...this.calendars.keys()].flatMap(id => this.list(id)) };
    if (!this.isSignedIn(request)) return this.refuse(401);
    try {
      return this.answerCalendars(request);
    } catch (error) {
      if (error instanceof Refusal) return this.refuse(error.status, error.message);
      throw error;
    }
  }

  protected override mayAsk(asked: URLSearchParams): boolean {
    return (
      asked.get('client_id') === this.addresses.googleClientId &&
      asked.get('access_type') === 'offline' &&
      /^http:\/\/127\.0\.0\.1:\d+/.test(asked.get('redirect_uri') ?? '')
    );
  }

  private answerTokens(form: URLSearchParams): StandInAnswer {
    const refreshToken = form.get('refresh_token') ?? '';
    const isKnown =
      form.get('grant_type') === 'refresh_token' ? this.refreshTokens.has(refreshToken) : this.takeCode(form);
    if (!isKnown) return { status: 400, body: { error: 'invalid_grant' } };
    const given = this.giveTokens();
    const answer = { access_token: given.token, expires_in: 3599, token_type: 'Bearer' };
    return { status: 200, body: refreshToken ? answer : { ...answer, refresh_token: given.refreshToken } };
  }

  private answerCalendars({ method, url, headers, body }: StandInRequest): StandInAnswer {
    const [, , , ...parts] = url.pathname.split('/').map(decodeURIComponent);
    const query = url.searchParams;
    if (parts.join('/') === 'users/me/calendarList') {
      return { status: 200, body: { items: [...this.calendars.values()].map(({ entry }) => entry) } };
    }
    if (parts[2] === 'calendarList' && parts[3]) {
      const { defaultReminders } = this;
      return { status: 200, body: { ...this.calendarOf(parts[3]).entry, defaultReminders } };
    }
    const [root, calendarId = '', events, id, action] = parts;
    if (root !== 'calendars' || events !== 'events') throw new Refusal(404);
    const { entry } = this.calendarOf(calendarId);
    if (method !== 'GET' && entry.accessRole !== 'owner' && entry.accessRole !== 'writer')
      throw new Refusal(403);
    if (id === undefined) {
      if (method === 'GET') return { status: 200, body: this.listPage(calendarId, query) };
      return { status: 200, body: this.insert(calendarId, JSON.parse(body), query) };
    }
    const event = this.findEvent(calendarId, id);
    if (action === 'instances') {
      const start = query.get('originalStart');
      const isWanted = ({ status, originalStartTime }: GoogleEvent) =>
        (status !== 'cancelled' || query.get('showDeleted') === 'true') &&
        (start === null || isSameTime(originalStartTime, timeFromText(start)));
      return { status: 200, body: { items: this.daysOf(calendarId, id).filter(isWanted) } };
    }
    if (action === 'move')
      return { status: 200, body: this.move(calendarId, event, query.get('destination') ?? '') };
    if (method === 'GET') return { status: 200, body: event };
    if (method === 'DELETE' && event.status === 'cancelled')
      throw new Refusal(410, 'Resource has been deleted');
    const known = headers['if-match'];
    if (known !== undefined && known !== event.etag) throw new Refusal(412);
    if (method === 'DELETE') {
      this.delete(id, calendarId);
      return { status: 204 };
    }
    return { status: 200, body: this.update(calendarId, event, JSON.parse(body), query) };
  }

  private listPage(calendarId: string, query: URLSearchParams): object {
    const syncToken = query.get('syncToken');
    if (syncToken && Number(syncToken) < this.oldestSyncToken) throw new Refusal(410);
    const [from = 0, upTo = this.version] = (query.get('pageToken') ?? '')
      .split('-')
      .filter(Boolean)
      .map(Number);
    const all = this.all(calendarId).filter(
      event =>
        versionOf(event) > Number(syncToken) &&
        (query.get('iCalUID') ?? event.iCalUID) === event.iCalUID &&
        (event.status !== 'cancelled' ||
          event.recurringEventId ||
          syncToken ||
          query.get('showDeleted') === 'true'),
    );
    const end = from + Math.min(this.pageSize, Number(query.get('maxResults') ?? 250));
    return {
      kind: 'calendar#events',
      timeZone,
      defaultReminders: this.defaultReminders,
      items: all.slice(from, end).map(told),
      ...(end < all.length ? { nextPageToken: `${end}-${upTo}` } : { nextSyncToken: String(upTo) }),
    };
  }

  private insert(calendarId: string, given: GoogleEvent, query: URLSearchParams): GoogleEvent {
    const id = given.id ?? randomUUID().replaceAll('-', '');
    if (!/^[a-v0-9]{5,1024}$/.test(id)) throw new Refusal(400, 'Invalid resource id value.');
    if (this.calendarOf(calendarId).events.has(id)) throw new Refusal(409);
    const organizer = { email: calendarId, self: true };
    const known = { id, status: 'confirmed', iCalUID: `${id}@google.com`, organizer };
    return this.update(calendarId, known, { reminders: { useDefault: true }, ...given }, query);
  }

  /** Replaces an event: what is not said is gone. */
  private update(
    calendarId: string,
    known: GoogleEvent,
    given: GoogleEvent,
    query: URLSearchParams,
  ): GoogleEvent {
    checkEvent(given);
    const kept = [
      ...readOnly,
      ...(query.get('supportsAttachments') === 'true' ? [] : ['attachments']),
      ...(query.get('conferenceDataVersion') === '1' ? [] : ['conferenceData', 'hangoutLink']),
    ];
    const own = Object.fromEntries(kept.flatMap(name => (name in known ? [[name, known[name]]] : [])));
    const others = Object.fromEntries(Object.entries(given).filter(([name]) => !kept.includes(name)));
    return this.store(calendarId, { status: 'confirmed', ...others, ...own, id: known.id });
  }

  private move(calendarId: string, event: GoogleEvent, destination: string): GoogleEvent {
    if (event.status === 'cancelled') throw new Refusal(404);
    if (event.recurringEventId) throw new Refusal(400, 'Cannot move an instance of a recurring event.');
    const days = this.exceptionsOf(calendarId, event.id);
    for (const one of [event, ...days]) {
      this.store(calendarId, { ...one, status: 'cancelled' });
      this.store(destination, one);
    }
    return this.findEvent(destination, event.id);
  }

  private store(calendarId: string, event: GoogleEvent): GoogleEvent {
    const { events } = this.calendarOf(calendarId);
    const version = ++this.version;
    const { start, end } = event;
    const stored = {
      ...event,
      ...(start && { start: normalTime(start, timeZone) }),
      ...(end && { end: normalTime(end, timeZone) }),
      etag: `"${version}"`,
    };
    // With a change, an event moves to the end of all lists.
    events.delete(event.id);
    events.set(event.id, stored);
    if (event.recurrence) this.dropStrayDays(calendarId, stored);
    return stored;
  }

  /** Removes days that were changed alone once the series has none that begins then. */
  private dropStrayDays(calendarId: string, series: GoogleEvent): void {
    const starts = startsOf(series);
    for (const day of this.exceptionsOf(calendarId, series.id)) {
      const isThere = starts.some(start => isSameTime(start, day.originalStartTime));
      if (!isThere) this.calendarOf(calendarId).events.delete(day.id);
    }
  }

  private exceptionsOf(calendarId: string, seriesId: string): readonly GoogleEvent[] {
    return this.all(calendarId).filter(({ recurringEventId }) => recurringEventId === seriesId);
  }

  private daysOf(calendarId: string, seriesId: string): readonly GoogleEvent[] {
    const { events } = this.calendarOf(calendarId);
    const series = events.get(seriesId);
    if (!series?.recurrence || series.status === 'cancelled') return [];
    return startsOf(series).map(start => events.get(dayIdOf(series, start)) ?? dayOf(series, start));
  }

  private findDay(calendarId: string, id: string): GoogleEvent | undefined {
    const [seriesId = ''] = id.split('_');
    return this.daysOf(calendarId, seriesId).find(day => day.id === id);
  }

  private findEvent(calendarId: string, id: string): GoogleEvent {
    const event = this.calendarOf(calendarId).events.get(id) ?? this.findDay(calendarId, id);
    if (!event) throw new Refusal(404);
    return event;
  }

  private calendarOf(id: string): Calendar {
    const calendar = this.calendars.get(id);
    if (!calendar) throw new Refusal(404);
    return calendar;
  }
}

function versionOf({ etag }: GoogleEvent): number {
  return Number(String(etag).replaceAll('"', ''));
}

/** An event as lists have it. Of a deleted one they say hardly more than that it is deleted. */
function told(event: GoogleEvent): object {
  const { id, etag, status, recurringEventId, originalStartTime } = event;
  return status === 'cancelled' ? { id, etag, status, recurringEventId, originalStartTime } : event;
}

function checkEvent({ start, end, recurrence, reminders }: GoogleEvent): void {
  if (!start || !end) throw new Refusal(400, 'Missing end time.');
  if (Boolean(start.date) !== Boolean(end.date))
    throw new Refusal(400, 'Start and end times must either both be date or both be dateTime.');
  const isEmpty = start.date ? instantOf(end) <= instantOf(start) : instantOf(end) < instantOf(start);
  if (isEmpty) throw new Refusal(400, 'The specified time range is empty.');
  if (Number.isNaN(instantOf(start))) throw new Refusal(400, 'Invalid time zone definition for start time.');
  if (recurrence && !start.date && !start.timeZone)
    throw new Refusal(400, 'Missing time zone definition for start time.');
  if (recurrence?.some(line => !/^(?:RRULE|EXRULE|RDATE|EXDATE)[;:]/.test(line)))
    throw new Refusal(400, 'Invalid recurrence rule.');
  const { useDefault, overrides = [] } = (reminders ?? {}) as { useDefault?: boolean; overrides?: object[] };
  if (overrides.length > (useDefault ? 0 : 5))
    throw new Refusal(400, 'cannotUseDefaultRemindersAndSpecifyOverride');
}

function timeFromText(text: string): GoogleTime {
  return text.includes('T') ? { dateTime: text } : { date: text };
}
