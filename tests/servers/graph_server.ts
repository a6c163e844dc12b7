/*
 * Answers HTTP requests the way Outlook's calendar service does, from calendars and events held in
 * memory, so that tests can run an app against it. A request enters at answer, which deals with
 * sign-in and tokens, checks the access token and hands the rest to answerGraph; a Refusal thrown
 * on the way becomes an error answer. Tests reach the same data directly through put, change and
 * delete. Stored events are replaced and not altered, and one rising version number serves as
 * etag, change key and position in the delta lists. A series is kept once, with its exceptions by
 * date, and its usual days are worked out whenever they are asked for.
 */
import { randomUUID } from 'node:crypto';
import { DateTime } from '../../src/base/time/date_time.ts';
import { resolveTimeZone } from '../../src/calendar_core/time/resolve_time_zone.ts';
import { zonedWallTimeToUtc } from '../../src/calendar_core/time/zone_conversion.ts';
import type { ServerAddresses } from '../../src/platform/device.ts';
import { datesOf, faultOf, type GraphRecurrence } from './graph_days.ts';
import { SignInStandIn } from './sign_in_stand_in.ts';
import type { StandInAnswer, StandInRequest } from './stand_in.ts';

type Json = Readonly<Record<string, unknown>>;

/**
 * A wall time together with the zone in which it is to be read. The stored body keeps it as given,
 * and toldBody turns it into UTC on the way out.
 */
export interface GraphTime {
  readonly dateTime: string;
  readonly timeZone: string;
}

/** What a program says of an event. What only Outlook and other programs know is there too. */
export interface GraphBody {
  readonly subject?: string;
  readonly body?: { readonly contentType: string; readonly content: string };
  readonly isAllDay?: boolean;
  readonly start?: GraphTime;
  readonly end?: GraphTime;
  readonly recurrence?: GraphRecurrence | null;
  readonly isReminderOn?: boolean;
  readonly reminderMinutesBeforeStart?: number;
  readonly transactionId?: string;
  readonly singleValueExtendedProperties?: readonly { readonly id: string; readonly value: string }[];
  /**
   * Fields that nothing here knows are stored too and come back unchanged through toldBody.
   */
  readonly [name: string]: unknown;
}

/**
 * A deleted event stays in the map with isDeleted set, because later delta lists must still report
 * its removal.
 */
interface StoredEvent {
  readonly id: string;
  readonly calendarId: string;
  /** Rises with each change of the event, also of its days. */
  readonly version: number;
  readonly body: GraphBody;
  readonly isDeleted?: boolean;
  /** The days of a series that were changed alone, by their dates; null for a cancelled one. */
  readonly days: ReadonlyMap<string, StoredEvent | null>;
}

/**
 * Points at one date of a series. The series in it is a snapshot from the time of the lookup, so
 * setDay and toldDay fetch the current one by its id. The date is the one the rule gives, even
 * when the day was moved.
 */
interface Day {
  readonly series: StoredEvent;
  readonly date: string;
}

/**
 * Thrown from any depth to end a request with this status and code. A test that calls put, change
 * or delete directly gets it as an exception instead.
 */
class Refusal extends Error {
  constructor(
    readonly status: number,
    readonly code: string,
    message = code,
  ) {
    super(message);
  }
}

const signInPath = '/common/oauth2/v2.0';
/**
 * Naming one of these in a change is enough to reset the changed days of a series, even if the
 * value stays the same.
 */
const changeable = ['start', 'end', 'isAllDay', 'recurrence'];

/** Outlook's calendars, as far as the app asks for them, with the page on which the user signs in. */
export class GraphServer extends SignInStandIn {
  /** How many items a page of a list has, unless less is asked for. */
  pageSize = 50;
  private readonly calendars = new Map<string, Json>();
  private readonly events = new Map<string, StoredEvent>();
  /**
   * Shared by all calendars. Numbers are not reused, so a higher one means a later change.
   */
  private version = 1;
  /**
   * Delta tokens below this version are refused. At 0 none is.
   */
  private oldestDelta = 0;

  static start({ port = 0 } = {}): Promise<GraphServer> {
    const server = new GraphServer();
    server.makeCalendar('work', { name: '工作', hexColor: '#16a765' });
    return server.listen(port);
  }

  /** The addresses that the app has to be told. */
  get addresses(): ServerAddresses {
    return { outlookClientId: 'corvel', outlookSignIn: this.url, outlookApi: this.url };
  }

  makeCalendar(id: string, entry: Json = {}): void {
    // The entry comes last and overrides the defaults. A calendar with the same id is replaced,
    // while its events stay, as they are kept apart.
    this.calendars.set(id, { id, name: id, changeKey: 'a', hexColor: '', canEdit: true, ...entry });
  }

  removeCalendar(id: string): void {
    // The events remain in memory, but list requests go by the known calendars and the others get
    // a 404.
    this.calendars.delete(id);
  }

  /** Adds an event as another program of the user's. Gives its id. */
  put(body: GraphBody, calendarId = 'work'): string {
    return this.create(calendarId, body).id;
  }

  /** Changes an event as another program of the user's. A day of a series is named by its date. */
  change(id: string, body: GraphBody, date?: string): void {
    const event = this.stored(id);
    if (date === undefined) this.update(event, body);
    else this.updateDay({ series: event, date }, body);
  }

  delete(id: string, date?: string): void {
    const event = this.stored(id);
    if (date === undefined) this.store({ ...event, isDeleted: true });
    else this.setDay({ series: event, date }, null);
  }

  /** Moves an event into another calendar, where it has another id. */
  moveTo(id: string, calendarId: string): void {
    const event = this.stored(id);
    // The iCalUId is written into the new body, since it would otherwise be derived from the new
    // id and the moved event could not be recognised.
    const { iCalUId } = toldBody(event);
    this.put({ ...event.body, iCalUId }, calendarId);
    this.delete(id);
  }

  /** All events in the form of the service, the changed days of a series after it. */
  list(calendarId = 'work'): readonly Json[] {
    return this.eventsOf(calendarId).flatMap(event => [
      this.told(event),
      ...[...event.days].flatMap(([date, day]) => (day ? [this.toldDay({ series: event, date })] : [])),
    ]);
  }

  find(subject: string): Json {
    // Goes through the calendars in the order they were made. A series stands before its changed
    // days, so it is found first when they share its subject.
    const found = [...this.calendars.keys()]
      .flatMap(id => this.list(id))
      .find(one => one.subject === subject);
    if (!found) throw new Error(`No event ${subject}`);
    return found;
  }

  /** The dates on which a series takes place as usual. */
  usualDates(subject: string): readonly string[] {
    const series = this.stored(String(this.find(subject).id));
    // Leaves out changed days as well as cancelled ones, since both have an entry in the map. A
    // single event gives an empty list.
    return series.body.recurrence
      ? datesOf(series.body.recurrence).filter(date => !series.days.has(date))
      : [];
  }

  /** Forgets what has changed since any list. */
  endDeltas(): void {
    // Raising the version first puts it above every token given out so far: at version 7 the limit
    // becomes 8, so token 7 is refused while a list begun now gets 8.
    this.oldestDelta = ++this.version;
  }

  protected override refuse(status: number, code = `status${status}`, message = code): StandInAnswer {
    return {
      status,
      headers: status === 429 || status === 503 ? { 'retry-after': '1' } : {},
      body: { error: { code, message } },
    };
  }

  protected override answer(request: StandInRequest): StandInAnswer {
    const { pathname } = request.url;
    if (pathname === `${signInPath}/authorize`) return this.showSignIn(request.url);
    if (pathname === `${signInPath}/token`) return this.answerTokens(new URLSearchParams(request.body));
    // Comes before the token check, so the events can be looked at without signing in.
    if (pathname === '/list') {
      return { status: 200, body: [...this.calendars.keys()].flatMap(id => this.list(id)) };
    }
    if (!this.isSignedIn(request)) return this.refuse(401, 'InvalidAuthenticationToken');
    try {
      return this.answerGraph(request);
    } catch (error) {
      // Other errors are passed on, so that a mistake in the code does not look like an answer of
      // the service.
      if (error instanceof Refusal) return this.refuse(error.status, error.code, error.message);
      throw error;
    }
  }

  protected override mayAsk(asked: URLSearchParams): boolean {
    // Signing in needs the app's own client id, the scope that allows refresh tokens, and a return
    // address on localhost with a port.
    return (
      asked.get('client_id') === this.addresses.outlookClientId &&
      asked.get('scope')?.includes('offline_access') === true &&
      /^http:\/\/localhost:\d+/.test(asked.get('redirect_uri') ?? '')
    );
  }

  private answerTokens(form: URLSearchParams): StandInAnswer {
    const isRefresh = form.get('grant_type') === 'refresh_token';
    const isKnown = isRefresh
      ? this.refreshTokens.delete(form.get('refresh_token') ?? '')
      : this.takeCode(form);
    if (!isKnown) return { status: 400, body: { error: 'invalid_grant' } };
    const { token, refreshToken } = this.giveTokens();
    const body = { access_token: token, refresh_token: refreshToken, token_type: 'Bearer', expires_in: 3599 };
    return { status: 200, body };
  }

  private answerGraph(request: StandInRequest): StandInAnswer {
    const { method, url, headers, body } = request;
    // Decoding happens after splitting, so an encoded slash within an id does not break the path
    // apart. From /v1.0/me/calendars/work/events/X/instances the parts are me, calendars, work,
    // events, X and instances.
    const [, version, ...parts] = url.pathname.split('/').map(decodeURIComponent);
    if (version !== 'v1.0') throw new Refusal(404, 'ResourceNotFound');
    if (parts.join('/') === '$batch') return { status: 200, body: this.answerBatch(request) };
    // The first part, such as me, is skipped unread.
    const [, root = '', calendarId, kind, id, action] = parts;
    // The times are in the path segment itself, so the whole segment goes on to reminders.
    if (root.startsWith('reminderView')) return this.page(url, this.reminders(root));
    if (root !== 'calendars') throw new Refusal(404, 'ResourceNotFound');
    if (calendarId === undefined) return this.page(url, [...this.calendars.values()]);
    const calendar = this.calendars.get(calendarId);
    if (!calendar) throw new Refusal(404, 'ErrorItemNotFound');
    if (kind === undefined) return { status: 200, body: selected(calendar, url) };
    if (kind === 'calendarView') return this.answerDelta(calendarId, url);
    // Reading stays possible in a calendar that may not be edited.
    if (method !== 'GET' && !calendar.canEdit) throw new Refusal(403, 'ErrorAccessDenied');
    if (id === undefined) {
      if (method === 'GET') return this.page(url, this.search(calendarId, url));
      return { status: 201, body: this.told(this.create(calendarId, JSON.parse(body))) };
    }
    // Throws a 404 for an unknown id, so everything below has an event or a day at hand.
    const found = this.locate(calendarId, id);
    const isText = String(headers.prefer).includes('body-content-type="text"');
    const tell = () => withBodyType(this.tell(this.locate(calendarId, id)), isText);
    if (action === 'instances') return this.page(url, this.instances(found, url));
    if (method === 'GET') return { status: 200, body: selected(tell(), url) };
    // Without the header the change goes through unconditionally. A usual day carries the etag of
    // its series, so any stored change of the series makes the etags of its usual days stale too.
    const known = headers['if-match'];
    if (known !== undefined && known !== this.tell(found)['@odata.etag']) {
      throw new Refusal(412, 'ErrorIrresolvableConflict');
    }
    if (method === 'DELETE') {
      // Only a Day has this key. Deleting a day cancels it within the series, whether or not it
      // was changed before.
      if ('date' in found) this.setDay(found, null);
      else this.delete(id);
      return { status: 204 };
    }
    const changes: GraphBody = JSON.parse(body);
    if (!('date' in found)) return { status: 200, body: this.told(this.update(found, changes)) };
    this.updateDay(found, changes);
    // The snapshot in found is old by now, but toldDay reads the day anew. A day changed for the
    // first time comes back with a new id.
    return { status: 200, body: this.toldDay(found) };
  }

  private answerBatch({ headers, body }: StandInRequest): object {
    const { requests }: { requests: { id: string; method: string; url: string; headers?: object }[] } =
      JSON.parse(body);
    if (requests.length > 20) throw new Refusal(400, 'BadRequest');
    const responses = requests.map(one => {
      const url = new URL(`/v1.0${one.url}`, this.url);
      const { authorization } = headers;
      // Names are lowered because answerGraph looks for if-match and prefer in lower case, as Node
      // gives them for real requests.
      const own = Object.entries(one.headers ?? {}).map(([name, value]) => [name.toLowerCase(), value]);
      this.requests.push(`batched ${one.method} ${url.pathname}`);
      // A number makes only this part fail, while the others are answered as usual.
      const manner = this.mannerOf(`batched ${one.method} ${url.pathname}`);
      const answer =
        typeof manner === 'number'
          ? this.refuse(manner)
          : this.answer({
              method: one.method,
              url,
              headers: { ...Object.fromEntries(own), authorization },
              body: '',
            });
      return { id: one.id, ...answer };
    });
    // The answers may come in any order.
    return { responses: responses.reverse() };
  }

  /** Lists what has changed in a calendar since the last time, one page after the other. */
  private answerDelta(calendarId: string, url: URL): StandInAnswer {
    const { searchParams: asked } = url;
    // All tokens share one order of fields: start, end, from, at, upTo. A delta token has only
    // three, its version landing in from, and a first request only two, so from is 0 and
    // everything is listed.
    const [start = '', end = '', from = '0', at = '0'] = (
      asked.get('$deltatoken') ??
      asked.get('$skiptoken') ??
      [asked.get('startDateTime'), asked.get('endDateTime')].join()
    ).split(',');
    // A first list has from 0 and is never refused here. The 410 tells the app to begin again with
    // a full list.
    if (Number(from) > 0 && Number(from) < this.oldestDelta) throw new Refusal(410, 'SyncStateNotFound');
    // Fixed on the first page and carried along. With 120 items at version 9 and pages of 50, the
    // links hold at 50 and 100, and the last page gives a delta token with 9. A change made
    // between the pages has version 10 or more and so turns up in the next round.
    const upTo = Number(asked.get('$skiptoken')?.split(',')[4] ?? this.version);
    const all = this.changesOf(calendarId, { start, end, from: Number(from) });
    const next = Number(at) + this.pageSize;
    const address = (name: string, ...values: unknown[]) =>
      `${this.url}${url.pathname}?${name}=${encodeURIComponent(values.join())}`;
    const value = all.slice(Number(at), next);
    const link =
      next < all.length
        ? { '@odata.nextLink': address('$skiptoken', start, end, from, next, upTo) }
        : { '@odata.deltaLink': address('$deltatoken', start, end, upTo) };
    return { status: 200, body: { value, ...link } };
  }

  private changesOf(
    calendarId: string,
    { start, end, from }: { readonly start: string; readonly end: string; readonly from: number },
  ): readonly Json[] {
    // Told times are in UTC, so the window is brought there too before the readings are compared.
    const [first, last] = [start, end].map(text => DateTime.parse(text)?.toUtc());
    if (!first || !last) throw new Refusal(400, 'ErrorInvalidParameter');
    const isWithin = (item: Json) => {
      const times = [item.start, item.end].map(time => DateTime.parse((time as GraphTime).dateTime));
      const [begins, ends] = times.map(time => time?.reading ?? 0);
      // An event that ends exactly when the window begins still counts, while one that begins
      // exactly at its end does not.
      return (begins ?? 0) < last.reading && (ends ?? 0) >= first.reading;
    };
    return [...this.events.values()].flatMap((event): readonly Json[] => {
      if (event.calendarId !== calendarId || event.version <= from) return [];
      const { id, isDeleted } = event;
      // A first list has nothing to take back. Later, an event that is deleted or now lies outside
      // the window is reported as removed, even if the app never had it.
      const removed = from > 0 ? [{ id, '@removed': { reason: 'deleted' } }] : [];
      if (isDeleted) return removed;
      if (!event.body.recurrence) {
        const item = this.told(event);
        return isWithin(item) ? [item] : removed;
      }
      // A list says hardly more of a usual day than its times, and of a cancelled one nothing at all.
      const days = datesOf(event.body.recurrence)
        .filter(date => event.days.get(date) !== null)
        .map(date => this.toldDay({ series: event, date }))
        .filter(isWithin)
        .map(day => {
          // A changed day may differ from its series in any field, so it is told in full.
          if (day.type === 'exception') return day;
          const { start, end, type, seriesMasterId } = day;
          return { id: day.id, '@odata.etag': day['@odata.etag'], start, end, type, seriesMasterId };
        });
      // The series itself comes before its days, and is left out when none of them falls into the
      // window.
      return days.length > 0 ? [this.told(event), ...days] : removed;
    });
  }

  private search(calendarId: string, url: URL): readonly Json[] {
    // Understands this one form of filter. With anything else id and value stay undefined, no
    // property matches, and the list is empty.
    const [, id, value] =
      /^singleValueExtendedProperties\/Any\(\w+:\w+\/id eq '(.*?)' and \w+\/value eq '(.*?)'\)$/.exec(
        url.searchParams.get('$filter') ?? '',
      ) ?? [];
    return this.eventsOf(calendarId)
      .filter(({ body: { singleValueExtendedProperties: own = [] } }) =>
        own.some(property => property.id === id && property.value === value),
      )
      .map(event => selected(this.told(event), url));
  }

  private instances(found: StoredEvent | Day, url: URL): readonly Json[] {
    // Only a series has instances, so a single event or a day is refused.
    if ('date' in found || !found.body.recurrence) throw new Refusal(400, 'ErrorInvalidOperation');
    const [from, to] = ['startDateTime', 'endDateTime'].map(
      name => DateTime.parse(url.searchParams.get(name) ?? '')?.reading ?? 0,
    );
    return datesOf(found.body.recurrence)
      .filter(date => found.days.get(date) !== null)
      .map(date => this.toldDay({ series: found, date }))
      .filter(({ start }) => {
        const begins = DateTime.parse((start as GraphTime).dateTime)?.reading ?? 0;
        // Goes by the beginning alone, unlike changesOf: a day that began before the window is
        // left out even if it reaches into it.
        return begins >= (from ?? 0) && begins < (to ?? 0);
      })
      .map(day => selected(day, url));
  }

  /** What rings between two moments, in the time of the mailbox, which is Shanghai's. */
  private reminders(asked: string): readonly Json[] {
    // Takes the quoted texts in their order, the first as the beginning and the second as the end.
    const [from, to] = [...asked.matchAll(/'([^']*)'/g)].map(
      ([, text = '']) => DateTime.parse(text)?.instant ?? 0,
    );
    return [...this.calendars.keys()].flatMap(id =>
      this.list(id).flatMap(event => {
        const { isReminderOn, isAllDay, reminderMinutesBeforeStart: minutes = 0, start } = event;
        if (!isReminderOn) return [];
        const begins = DateTime.parse((start as GraphTime).dateTime)?.asWall() ?? DateTime.ofReading(0);
        // An all-day event begins at midnight in Shanghai: 1 May is 30 April 16:00 in UTC. Other
        // starts were already told in UTC.
        const instant = zonedWallTimeToUtc(begins, isAllDay ? 'Asia/Shanghai' : 'UTC');
        // Instants are counted in microseconds, so a minute is 60,000,000 and the usual 15 minutes
        // are 900,000,000.
        const rings = instant.add(Number(minutes) * -60_000_000);
        // Both ends belong to the span.
        if (rings.instant < (from ?? 0) || rings.instant > (to ?? 0)) return [];
        return {
          eventId: event.id,
          changeKey: event.changeKey,
          eventSubject: event.subject,
          eventStartTime: timeOf(instant),
          reminderFireTime: timeOf(rings),
        };
      }),
    );
  }

  private create(calendarId: string, body: GraphBody): StoredEvent {
    checkBody(body);
    const { transactionId } = body;
    // Looks only among the events of this calendar that still exist, so the id of a deleted event
    // may be used again.
    const same = this.eventsOf(calendarId).find(
      event => transactionId !== undefined && event.body.transactionId === transactionId,
    );
    if (same) {
      // A repeated request gets the event it made before, so a retry after a lost answer makes no
      // second one. That holds only while the event has its first version and the body is the
      // same; otherwise the id counts as taken.
      if (same.version === this.firstVersions.get(same.id) && isSameBody(same.body, body)) return same;
      throw new Refusal(400, 'ErrorDuplicateTransactionId');
    }
    const id = `AAMk-${randomUUID()}=`;
    // The 0 is a placeholder, as store gives the real version. That is why the first version is
    // noted only afterwards.
    const stored = this.store({ id, calendarId, version: 0, body, days: new Map() });
    this.firstVersions.set(id, stored.version);
    return stored;
  }

  /**
   * The version each event had when it was created, by its id. create compares against it to see
   * whether the event has changed since.
   */
  private readonly firstVersions = new Map<string, number>();

  private update(event: StoredEvent, changes: GraphBody): StoredEvent {
    // Fields are replaced as a whole: a change with a new start leaves the end as it was, and the
    // check below may then refuse the pair.
    const body = { ...event.body, ...changes };
    checkBody(body);
    // With another rhythm, Outlook forgets the days that were changed or cancelled alone.
    const isMoved = changeable.some(name => name in changes);
    return this.store({ ...event, body, days: isMoved ? new Map() : event.days });
  }

  private updateDay(day: Day, changes: GraphBody): void {
    const { series, date } = day;
    const known = series.days.get(date);
    // A day does not repeat, so it takes everything from the series but the rule, with the times
    // moved to its date.
    const { recurrence: _, ...usual } = { ...series.body, ...this.usualTimes(day) };
    // A day changed before builds on its own body. A cancelled one has none, so changing it brings
    // it back with the usual values.
    const body = { ...(known?.body ?? usual), ...changes };
    if (changes.recurrence) throw new Refusal(400, 'ErrorRecurrenceNotAllowed');
    checkBody(body);
    this.checkNeighbours(day, body);
    // The first change gives the day an id of its own, and later changes keep it.
    const id = known?.id ?? `AAMk-${randomUUID()}=`;
    const { calendarId } = series;
    // The day takes its number before setDay stores the series: from version 5 the day gets 6 and
    // the series 7.
    this.setDay(day, { id, calendarId, version: ++this.version, body, days: new Map() });
  }

  /**
   * A day may move only strictly between the usual dates next to it. For Mondays on 6, 13 and 20
   * May, the 13th can go to any day from the 7th to the 19th.
   */
  private checkNeighbours({ series, date }: Day, { start }: GraphBody): void {
    const dates = series.body.recurrence ? datesOf(series.body.recurrence) : [];
    const at = dates.indexOf(date);
    const day = start?.dateTime.slice(0, 10) ?? date;
    // At the ends of the series there is no neighbour. The empty text sorts before every date and
    // '9' after those of the years in use, so that side stays open.
    const [before = '', after = '9'] = [dates[at - 1], dates[at + 1]];
    if (day <= before || day >= after) throw new Refusal(400, 'ErrorOccurrenceCrossingBoundary');
  }

  private setDay({ series, date }: Day, day: StoredEvent | null): void {
    // Starts from what is stored now and not from the snapshot passed in, which could bring back
    // older values.
    const current = this.stored(series.id);
    const changed = { ...current, days: new Map([...current.days, [date, day]]) };
    // A cancelled day changes nothing in later lists: nobody is told of it.
    if (day) this.store(changed);
    else this.events.set(series.id, changed);
  }

  private store(event: StoredEvent): StoredEvent {
    // Setting a known id keeps its place in the map, so the order of lists does not shift when an
    // event changes.
    const stored = { ...event, version: ++this.version };
    this.events.set(event.id, stored);
    return stored;
  }

  private stored(id: string): StoredEvent {
    const event = this.events.get(id);
    if (!event || event.isDeleted) throw new Refusal(404, 'ErrorItemNotFound');
    return event;
  }

  private eventsOf(calendarId: string): readonly StoredEvent[] {
    return [...this.events.values()].filter(event => event.calendarId === calendarId && !event.isDeleted);
  }

  /** Finds an event, or a day of a series. Each day has an id of its own, and another one once it was changed. */
  private locate(calendarId: string, id: string): StoredEvent | Day {
    // A usual day has the id of its series, a # and its date; other ids leave both parts
    // undefined.
    const [, seriesId, usualDate] = /^(.*)#(\d{4}-\d\d-\d\d)$/.exec(id) ?? [];
    for (const event of this.eventsOf(calendarId)) {
      if (event.id === id) return event;
      if (event.id === seriesId && usualDate) {
        const isThere = event.body.recurrence && datesOf(event.body.recurrence).includes(usualDate);
        // A date that was changed or cancelled is no longer found under this id. A changed one
        // answers to its own id below.
        if (isThere && !event.days.has(usualDate)) return { series: event, date: usualDate };
      }
      for (const [date, day] of event.days) if (day?.id === id) return { series: event, date };
    }
    throw new Refusal(404, 'ErrorItemNotFound');
  }

  private tell(found: StoredEvent | Day): Json {
    return 'date' in found ? this.toldDay(found) : this.told(found);
  }

  private told(event: StoredEvent): Json {
    const { body, days } = event;
    const own = [...days];
    return {
      ...toldBody(event),
      type: body.recurrence ? 'seriesMaster' : 'singleInstance',
      ...(body.recurrence && {
        cancelledOccurrences: own.flatMap(([date, day]) => (day ? [] : [`OID.${event.id}.${date}`])),
        exceptionOccurrences: own.flatMap(([date, day]) =>
          day ? [this.toldDay({ series: event, date })] : [],
        ),
      }),
    };
  }

  private toldDay({ series, date }: Day): Json {
    // Callers leave out cancelled dates beforehand, as null would be told here like a usual day.
    const own = this.stored(series.id).days.get(date);
    const { recurrence: _, ...usual } = { ...series.body, ...this.usualTimes({ series, date }) };
    // Keeps the version of the series, which is how a usual day comes by the etag of its series.
    const day = own ?? { ...series, id: `${series.id}#${date}`, body: usual };
    return {
      ...toldBody(day),
      type: own ? 'exception' : 'occurrence',
      seriesMasterId: series.id,
      occurrenceId: `OID.${series.id}.${date}`,
    };
  }

  private usualTimes({ series, date }: Day): Pick<GraphBody, 'start' | 'end'> {
    const { start, end } = series.body;
    const first = DateTime.parse(start?.dateTime ?? '');
    const day = DateTime.parse(date);
    // With nothing given back, the spread at the caller leaves the series' own times in place.
    if (!start || !end || !first || !day) return {};
    const moved = ({ dateTime, timeZone }: GraphTime) => {
      // Start and end move by the same number of days as wall times, so an event at 09:00 stays at
      // 09:00 when the clocks change, and one that runs past midnight keeps its length in days.
      const time = DateTime.parse(dateTime)?.addDays(day.daysSince(first));
      return { dateTime: time?.toIso().slice(0, 19) ?? '', timeZone };
    };
    return { start: moved(start), end: moved(end) };
  }

  private page(url: URL, all: readonly Json[]): StandInAnswer {
    const at = Number(url.searchParams.get('$skip') ?? 0);
    // Works on a copy, so the other parameters stay in the link and the request's own address is
    // not altered.
    const next = new URL(url);
    next.searchParams.set('$skip', String(at + this.pageSize));
    const value = all.slice(at, at + this.pageSize);
    // With pages of 50 and 120 items, the skips are 0, 50 and 100; 100 + 50 reaches the end, so no
    // link follows.
    const isLast = at + this.pageSize >= all.length;
    return { status: 200, body: { value, ...(!isLast && { '@odata.nextLink': next.href }) } };
  }
}

/** An event as the service tells of it: with times in UTC, and the zones in which they were given. */
function toldBody({ id, version, body }: StoredEvent): Json {
  // The extended properties are held back from the answer and serve only search.
  const { singleValueExtendedProperties: _, start, end, isAllDay = false, ...others } = body;
  const inUtc = (time: GraphTime | undefined) => {
    const wall = DateTime.parse(time?.dateTime ?? '') ?? DateTime.ofReading(0);
    // An all-day event keeps its date, as a shift from Shanghai would move midnight to the day
    // before. Other times are converted: 09:00 there becomes 01:00 in UTC.
    return isAllDay ? timeOf(wall) : timeOf(zonedWallTimeToUtc(wall, time?.timeZone ?? 'UTC'));
  };
  // The order decides what wins: defaults first, then the stored fields, and last what the server
  // sets itself, so a body cannot bring its own id or etag.
  return {
    location: { displayName: '' },
    body: { contentType: 'html', content: '' },
    isReminderOn: false,
    reminderMinutesBeforeStart: 15,
    recurrence: null,
    isOrganizer: true,
    iCalUId: `uid of ${id}`,
    ...others,
    id,
    changeKey: `${version}`,
    '@odata.etag': `W/"${version}"`,
    isAllDay,
    start: inUtc(start),
    end: inUtc(end),
    originalStartTimeZone: start?.timeZone,
    originalEndTimeZone: end?.timeZone,
  };
}

function timeOf(time: DateTime): GraphTime {
  // The first 19 characters reach to the seconds; seven zeros follow as the fraction.
  return { dateTime: `${time.asWall().toIso().slice(0, 19)}.0000000`, timeZone: 'UTC' };
}

function selected(event: Json, url: URL): Json {
  const fields = url.searchParams.get('$select')?.split(',');
  if (!fields) return event;
  return Object.fromEntries(
    Object.entries(event).filter(
      ([name]) => fields.includes(name) || name === '@odata.etag' || name === 'id',
    ),
  );
}

function withBodyType(event: Json, isText: boolean): Json {
  const { contentType, content } = event.body as { contentType: string; content: string };
  // Content that was stored as text goes back untouched, without the added line end.
  if (!isText || contentType === 'text') return event;
  // Tags are cut out and a line end is added: <p>Hi</p> becomes Hi with a line break after it.
  return { ...event, body: { contentType: 'text', content: `${content.replace(/<[^>]*>/g, '')}\r\n` } };
}

/**
 * Run on the complete body before anything is stored, so a refused change leaves the event as it
 * was.
 */
function checkBody({ start, end, isAllDay, recurrence, subject }: GraphBody): void {
  const times = [start, end].map(time => {
    const wall = DateTime.parse(time?.dateTime ?? '');
    // A missing start or end is refused here too, under the same code as an unknown zone.
    if (!wall || !time || !resolveTimeZone(time.timeZone)) throw new Refusal(400, 'ErrorInvalidTimeZone');
    return { wall, instant: zonedWallTimeToUtc(wall, time.timeZone).instant };
  });
  const [begins, ends] = times;
  // Compares instants, since start and end may be in different zones. An event without length
  // passes.
  if (!begins || !ends || ends.instant < begins.instant)
    throw new Refusal(400, 'ErrorCalendarEndDateIsEarlierThanStartDate');
  // All-day events need midnight at both ends, each in its own zone, and at least some length: 6
  // May is given as 6 May 00:00 to 7 May 00:00.
  const isDays = times.every(({ wall }) => wall.isMidnight) && ends.instant > begins.instant;
  if (isAllDay && !isDays)
    throw new Refusal(400, 'ErrorInvalidRequest', 'The Event.Start property is not midnight.');
  if (subject !== undefined && typeof subject !== 'string') throw new Refusal(400, 'ErrorInvalidRequest');
  // The date is the one on the wall in the zone of the start, as the range of the rule must begin
  // on that day and not on the UTC one.
  const fault = recurrence ? faultOf(recurrence, begins.wall.formatDateKey()) : null;
  if (fault) throw new Refusal(400, 'ErrorPropertyValidationFailure', fault);
}

function isSameBody(one: GraphBody, other: GraphBody): boolean {
  // Compares the written form, so the same fields in another order count as different.
  return JSON.stringify(one) === JSON.stringify(other);
}
