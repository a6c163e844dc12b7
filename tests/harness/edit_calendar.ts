import { setTimeout as wait } from 'node:timers/promises';
import { createTestDevice, type TestDevice } from '../../host/testing/test_device.ts';
import { accountSyncKey } from '../../src/accounts/sync/account_sync.ts';
import { startServices } from '../../src/app/start/fixtures/start_services.ts';
import { Services } from '../../src/app_state/services.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { occurrenceEnd } from '../../src/calendar_core/recurrence/occurrence_times.ts';
import { RecurrenceRule } from '../../src/calendar_core/recurrence/recurrence_rule.ts';
import { syncQueueManagerKey } from '../../src/cloud/queue/sync_queue_manager.ts';
import type { CalendarAccount } from '../../src/events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../src/events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { moveToCategory } from '../../src/events/operations/move_to_category.ts';
import { seriesNeedsOf } from '../../src/events/operations/series_needs.ts';
import { deleteFromEventSeries, editEventSeries } from '../../src/events/series/edit_event_series.ts';
import { daysOfSeries } from '../../src/events/series/series_days.ts';
import type { SeriesScope } from '../../src/events/series/series_item.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import type { ServerAddresses } from '../../src/platform/device.ts';
import type { DeviceCalendars } from '../../src/platform/device_calendars.ts';
import { Deadline, deadlyDevice } from './deadly_device.ts';
import { hurry, letPass } from './hurry.ts';
import { randomFrom } from './random.ts';

/** How a series repeats: on nine days, or each week from then on. */
export type Rhythm = 'daily' | 'weekly';

/** A server that several programs edit at once. */
export interface EditedServer extends AsyncDisposable {
  /** The addresses that the app has to be told, if any. */
  readonly addresses?: ServerAddresses;
  /** The calendars of the desktop, where that is edited. */
  readonly deviceCalendars?: DeviceCalendars;
  /** The calendars as the app calls them. New events go into the first. */
  readonly calendars: readonly string[];
  /** Whether later days get an edit of their own. */
  readonly splitsSeries?: boolean;
  mannerOf: (request?: unknown) => 'lost' | 'pass' | 400;
  /** An account for one more machine of the user's. */
  newAccount(): CalendarAccount;
  /**
   * Makes an event as another program: so many days after 20 June, at nine, with something that the app does not know.
   */
  makeEvent(number: number, repeats: Rhythm | null): Promise<void>;
  /** Adds to that event something else that the app does not know. */
  addTo(number: number, text: string): Promise<void>;
  /** What the server has in the end. */
  read(): Promise<Pick<Outcome, 'twice' | 'lost' | 'strays'> & { readonly events: readonly CalendarEvent[] }>;
}

interface Outcome {
  readonly seed: number;
  /** What the server has in the end, and each copy of the app. */
  readonly there: readonly string[];
  readonly shown: readonly (readonly string[])[];
  /** Events that the server has more than once. */
  readonly twice: readonly string[];
  /** Lines of other programs that are missing now. */
  readonly lost: readonly string[];
  /** Days of a series that are named by another time than that of the series: other programs do not find them. */
  readonly strays?: readonly string[];
}

const startTimezone = 'Asia/Shanghai';

/** Requests that change something, as far as servers are asked by HTTP. */
const writes = /^(?:PUT|PATCH|DELETE|MOVE|POST (?!.*(?:\$batch|token)))/;

/**
 * Two copies of the app and another program change the events of a server at random. It loses a tenth of its replies until all
 * is sent and fetched for the last time, and for a while it refuses all changes.
 */
export async function editCalendar(
  start: () => Promise<EditedServer>,
  edits: number,
  seed = Math.floor(Math.random() * 1e9),
): Promise<Outcome> {
  const random = randomFrom(seed);
  const below = (limit: number) => Math.floor(random() * limit);
  await using server = await start();
  for (let number = 0; number < 8; number++)
    await server.makeEvent(number, number % 2 === 1 ? 'daily' : null);
  const copies = [await Copy.start(server), await Copy.start(server)] as const;
  // Replies are lost at random: if it were each tenth, whoever asks ten times would lose the same one again and again.
  const luck = randomFrom(seed + 1);
  const losing = () => (luck() < 0.1 ? 'lost' : 'pass');
  const refusing = (request: unknown) => {
    return Copy.isWrite(request) ? 400 : 'pass';
  };
  let isRefusing = false;
  server.mannerOf = request => (isRefusing ? refusing(request) : losing());
  for (let edit = 0; edit < edits; edit++) {
    const copy = copies[below(2)] ?? copies[0];
    await copy.editSomething(below, edit);
    // Amid each thirty edits, the server refuses some again and again, and tells of those of others.
    if (edit % 30 === 8) isRefusing = true;
    if (edit % 30 === 12) {
      for (const one of copies) await one.sendInVain();
      await server.addTo(below(8), `meanwhile ${edit}`);
      for (const one of copies) await one.fetch().catch(() => {});
      isRefusing = false;
    }
    if (isRefusing) continue;
    if (below(4) === 0) await copy.send();
    if (below(15) === 0) await Promise.all(copies.map(one => one.send()));
    if (below(6) === 0) await copy.fetch().catch(() => {});
    if (below(9) === 0) await server.addTo(below(8), `by hand ${edit}`);
  }
  server.mannerOf = () => 'pass';
  for (const copy of copies) await copy.send();
  for (const copy of copies) await copy.fetch();

  const { events, twice, lost } = await server.read();
  const there = copies[0].linesOf(events);
  const shown = copies.map(copy => copy.linesOf(copy.shown));
  for (const copy of copies) await copy.dispose();
  return { seed, there, shown, twice, lost };
}

/** The app on one machine. */
export class Copy {
  private deadline = new Deadline();

  private constructor(
    private device: TestDevice,
    private services: Services,
    private readonly server: EditedServer,
    private readonly accountId: string,
  ) {}

  static async start(server: EditedServer): Promise<Copy> {
    const device = await createTestDevice();
    const account = server.newAccount();
    const copy = new Copy(device, new Services(), server, account.id);
    await copy.open();
    await copy.services.get(calendarAccountManagerKey).addAccount(account);
    await copy.fetch();
    return copy;
  }

  get shown(): readonly CalendarEvent[] {
    const events = this.services.get(eventManagerKey);
    return this.server.calendars.flatMap(id => events.eventsOfCategory(id));
  }

  /**
   * A line for each event, without series of which nothing is left, such as when each side has deleted one of two days.
   */
  linesOf(events: readonly CalendarEvent[]): readonly string[] {
    const { expander } = seriesNeedsOf(this.services);
    const isSomewhen = (event: CalendarEvent) =>
      !event.start || daysOfSeries(expander, event, event.start, event.start.addDays(99)).length > 0;
    const daysOf = (event: CalendarEvent) =>
      event.start && event.recurrence?.frequency === 'monthly'
        ? daysOfSeries(expander, event, event.start, event.start.addDays(99)).map(day => day.formatDateKey())
        : [];
    return events
      .filter(isSomewhen)
      .map(event => `${summaryOf(event)} ${daysOf(event)}`.trim())
      .sort();
  }

  async fetch(): Promise<void> {
    const account = this.services.get(calendarAccountManagerKey).findAccount(this.accountId);
    if (!account) return;
    await hurry(this.device, this.services.get(accountSyncKey).syncAccountOnce(account, { force: true }));
  }

  /** Sends until nothing waits any more. */
  async send(): Promise<void> {
    const queue = this.services.get(syncQueueManagerKey);
    await queue.persistAndProcess();
    // An event that somebody else had deleted is in a calendar of the app's own by now.
    const isWaiting = () =>
      queue.waiting.some(({ categoryId }) => this.server.calendars.includes(categoryId));
    const { clock } = this.device;
    const patience = clock.instant + 10_000_000;
    while (isWaiting()) {
      if (clock.instant > patience) {
        const left = queue.waiting.map(one => `${one.operationType} ${one.errorCode} ${one.errorMessage}`);
        throw new Error(`Some changes never arrive: ${left.join()}`);
      }
      letPass(this.device, 2_000);
      await wait(5);
    }
  }

  /** Sends until the app is killed after so many of its steps, or nothing waits any more. Then it is started anew. */
  async sendUntilKilled(steps: number, isFetching: boolean): Promise<void> {
    const { deadline } = this;
    const queue = this.services.get(syncQueueManagerKey);
    let isDead = false;
    void deadline.dead.then(() => {
      isDead = true;
    });
    deadline.start(steps);
    queue.persistAndProcess().catch(() => {});
    if (isFetching) this.fetch().catch(() => {});
    for (let turn = 0; turn < 2_000 && !isDead && queue.waiting.length > 0; turn++) {
      letPass(this.device, 1_000);
      await wait(1);
    }
    // What the app asks for after that is neither done nor answered.
    deadline.start(0);
    this.device = await this.device.reopen();
    await this.open();
  }

  /** Sends until the server has refused all that waits, several times. */
  async sendInVain(): Promise<void> {
    const queue = this.services.get(syncQueueManagerKey);
    await queue.persistAndProcess();
    for (let tries = 0; tries < 300 && queue.refusals.length < queue.waiting.length; tries++) {
      letPass(this.device, 1_000);
      await wait(2);
    }
  }

  async editSomething(below: (limit: number) => number, edit: number): Promise<void> {
    const events = this.services.get(eventManagerKey);
    // Sorted by what they say, since their ids are others each time.
    const shown = this.shown.toSorted((one, other) => (summaryOf(one) < summaryOf(other) ? -1 : 1));
    const event = shown[below(shown.length)];
    const [calendar = ''] = this.server.calendars;
    const kind = below(10);
    if (kind === 0 || !event?.start) {
      const start = DateTime.wall(2025, 6, 20 + below(9), 8 + below(9));
      const title = `new ${edit}`;
      // Monthly events begin near the end of March: each program has its own idea of the 31st of April.
      const month = new CalendarEvent({
        ...{ categoryId: calendar, title, startTimezone, start: DateTime.wall(2025, 3, 29 + below(3), 9) },
        recurrence: new RecurrenceRule({ frequency: 'monthly' }),
      });
      const single = new CalendarEvent({ categoryId: calendar, title, start, startTimezone });
      await events.addEvent(below(2) === 0 ? month : single);
    } else if (kind === 8 && !(event.recurrenceId && /^\d$/.test(event.title))) {
      // Such a day stays in its series: alone in another calendar, it would seem to be a second series.
      const other = this.server.calendars.find(id => id !== event.categoryId) ?? calendar;
      await moveToCategory(this.services, event.id, other);
    } else if (event.recurrence) {
      await this.editSeries(event, event.start.addDays(1 + below(7)), kind, edit);
    } else if (kind === 1 && !/^\d$/.test(event.title)) {
      await events.deleteEvent(event.id);
    } else if (kind < 5) {
      await events.saveEvent(event.id, one => one.copyWith({ location: `${edit}` }));
    } else {
      const move = (time: DateTime | null) => time?.addDays(1);
      await events.saveEvent(event.id, one => one.copyWith({ start: move(one.start), end: move(one.end) }));
    }
  }

  static isWrite(request: unknown): boolean {
    const target =
      typeof request === 'string' ? request : (request as { target?: string } | undefined)?.target;
    return writes.test(target ?? '');
  }

  /** All days on which something takes place. */
  get days(): readonly string[] {
    const { expander } = seriesNeedsOf(this.services);
    return this.shown
      .flatMap(event => {
        const { start, title, location, description } = event;
        const days = start ? daysOfSeries(expander, event, start, start.addDays(30)) : [];
        const texts = [title, location ?? '', description ?? ''].join(' ').trim();
        return days.map(
          day =>
            `${day.toIso().slice(5, 16)} to ${occurrenceEnd(event, day)?.toIso().slice(11, 16)} ${texts}`,
        );
      })
      .sort();
  }

  /** Edits that day, or the next one where it is cancelled and the later ones are meant. */
  async editDay(
    day: number,
    scope: SeriesScope,
    edit: ((event: CalendarEvent) => CalendarEvent) | null,
  ): Promise<void> {
    const needs = seriesNeedsOf(this.services);
    const first = DateTime.wall(2025, 6, day);
    const last = scope === 'single' ? first : first.addDays(9);
    const days = this.shown.flatMap(event =>
      daysOfSeries(needs.expander, event, first, last).map(date => ({ seriesId: event.id, date })),
    );
    const [shown] = days.toSorted((one, other) => one.date.compareTo(other.date));
    if (!shown) return;
    const part = { ...shown, scope };
    await needs.events.change(change =>
      edit ? editEventSeries(change, needs, part, edit) : deleteFromEventSeries(change, needs, part),
    );
  }

  /** Lets a second pass. */
  rest(): void {
    this.device.clock.advance(1_000);
  }

  dispose(): Promise<void> {
    return this.device.dispose();
  }

  private async open(): Promise<void> {
    const { device, server } = this;
    this.deadline = new Deadline();
    Object.assign(device.servers, server.addresses);
    if (server.deviceCalendars) Object.assign(device, { deviceCalendars: server.deviceCalendars });
    this.services = await startServices(deadlyDevice(device, this.deadline));
    await this.services.get(eventManagerKey).whenLoaded();
    await this.services.get(syncQueueManagerKey).init();
  }

  private async editSeries(series: CalendarEvent, date: DateTime, kind: number, edit: number): Promise<void> {
    const needs = seriesNeedsOf(this.services);
    const isShown = daysOfSeries(needs.expander, series, date, date).length > 0;
    const day = { seriesId: series.id, date, scope: 'single' } as const;
    const whole = { ...day, date: series.start ?? date, scope: 'all' } as const;
    const later = (time: DateTime | null) => time?.addDays(1);
    await this.services.get(eventManagerKey).change(change => {
      if (isShown && kind < 4) {
        const title = `${series.title} on ${date.formatDateKey()}`;
        return editEventSeries(change, needs, day, event => event.copyWith({ title }));
      }
      if (isShown && kind < 6) return deleteFromEventSeries(change, needs, day);
      if (kind === 9) {
        return editEventSeries(change, needs, whole, event =>
          event.copyWith({ start: later(event.start), end: later(event.end) }),
        );
      }
      if (isShown && kind === 7 && this.server.splitsSeries) {
        const rest = { ...day, scope: 'future' } as const;
        const title = `${series.title} from ${date.formatDateKey()}`;
        return editEventSeries(change, needs, rest, event => event.copyWith({ title }));
      }
      return editEventSeries(change, needs, whole, event => event.copyWith({ location: `${edit}` }));
    });
  }
}

function summaryOf({ title, categoryId, location, start, end, recurrence, exDates }: CalendarEvent): string {
  const days = exDates?.map(({ day }) => day).sort() ?? [];
  const repeat = recurrence ? ` repeats without ${days}` : '';
  return `${title}: ${categoryId} ${location ?? ''} ${start?.toIso()} ${(end ?? start)?.toIso()}${repeat}`;
}
