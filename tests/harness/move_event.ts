import { createTestDevice, type TestDevice } from '../../host/testing/test_device.ts';
import { accountSyncKey } from '../../src/accounts/sync/account_sync.ts';
import type { EventTransfer } from '../../src/accounts/transfer/event_transfer.ts';
import { openTransfer } from '../../src/accounts/transfer/open_transfer.ts';
import { startServices } from '../../src/app/start/fixtures/start_services.ts';
import type { Services } from '../../src/app_state/services.ts';
import { calendarAccountManagerKey } from '../../src/events/calendars/calendar_account_manager.ts';
import { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { EventReminder, ReminderTrigger } from '../../src/events/model/event_reminder.ts';
import { seriesLink } from '../../src/events/series/detached_exceptions.ts';
import { at, ruleOf } from '../../src/events/series/fixtures/series.ts';
import { eventManagerKey } from '../../src/events/store/event_manager.ts';
import { Deadline, deadlyDevice } from './deadly_device.ts';
import type { EditedServer } from './edit_calendar.ts';
import { editedServers } from './edited_servers.ts';
import { hurry } from './hurry.ts';

export type Place = 'local' | keyof typeof editedServers;

export interface Way {
  readonly from: Place;
  readonly to: Place;
  readonly repeats: boolean;
}

/** What breaks a move off: the app ends at one of its waits, or one reply is lost after the server has acted. */
export type Fault = 'death' | 'loss';

const own = 'default_category_work';
const times = { startTimezone: 'Asia/Shanghai', endTimezone: 'Asia/Shanghai' };
const single = new CalendarEvent({
  id: 'meeting',
  categoryId: own,
  title: '例会',
  description: '议程\n周报',
  start: at('2025-06-23T09:00:00'),
  end: at('2025-06-23T10:00:00'),
  ...times,
  reminders: [new EventReminder({ trigger: ReminderTrigger.relative('beforeStart', 600_000_000) })],
});
/** A series whose second Monday is left out, and whose third one is on Tuesday. */
const series = single.copyWith({
  icsUid: 'meeting',
  recurrence: ruleOf({ frequency: 'weekly', count: 6 }),
  exDates: [at('2025-06-30T09:00:00'), at('2025-07-07T09:00:00')],
});
const changedDay = new CalendarEvent({
  ...seriesLink('meeting', at('2025-07-07')),
  id: 'day',
  categoryId: own,
  title: single.title,
  start: at('2025-07-08T09:00:00'),
  end: at('2025-07-08T11:00:00'),
  ...times,
});

/**
 * Moves an event, breaks that off at a wait or a request, and moves it again until it is there. False when the move was
 * over before that. Fails unless there is one all the time, and exactly one in the end.
 */
export async function breakMoveOff(way: Way, fault: Fault, last: number): Promise<boolean> {
  await using mover = await Mover.start(way);
  return await mover.breakOff(fault, last);
}

class Mover implements AsyncDisposable {
  private constructor(
    private readonly repeats: boolean,
    private readonly from: EditedServer | null,
    private readonly to: EditedServer | null,
  ) {}

  static async start({ from, to, repeats }: Way): Promise<Mover> {
    const open = async (place: Place) => (place === 'local' ? null : await editedServers[place]());
    return new Mover(repeats, await open(from), await open(to));
  }

  async breakOff(fault: Fault, last: number): Promise<boolean> {
    const device = await createTestDevice();
    const devices = [device];
    const restart = async (deadline?: Deadline) => {
      const next = await (devices.at(-1) ?? device).reopen();
      devices.push(next);
      return App.start(next, this.servers, deadline);
    };
    try {
      const events = this.repeats ? [series, changedDay] : [single];
      const first = await App.start(device, this.servers);
      await first.link();
      const [source, target] = [this.from, this.to].map(server => first.calendarOf(server)) as [
        string,
        string,
      ];
      await first.add(events);
      if (this.from) await first.move(source);
      await this.check(first, source, this.from);

      const deadline = new Deadline(fault === 'death' ? last : undefined);
      const doomed = await restart(deadline);
      let requests = 0;
      const mannerOf = () => (fault === 'loss' && requests++ === last ? 'lost' : 'pass');
      for (const server of this.servers) server.mannerOf = mannerOf;
      deadline.start();
      const ended = doomed.move(target).catch(() => {});
      const isDead = await Promise.race([ended.then(() => false), deadline.dead.then(() => true)]);
      for (const server of this.servers) server.mannerOf = () => 'pass';

      const next = await restart();
      if (next.find().length === 0) throw new Error(`None is left: ${fault} ${last}`);
      await next.resume();
      await next.move(target);
      await next.fetch();
      await this.check(next, target, this.to);
      const left = this.to === this.from ? [] : await this.thereIn(this.from);
      if (left.length > 0) throw new Error(`Some are left behind: ${left}`);
      return fault === 'death' ? isDead : requests > last;
    } finally {
      await devices.at(-1)?.dispose();
    }
  }

  async [Symbol.asyncDispose](): Promise<void> {
    for (const server of this.servers) await server[Symbol.asyncDispose]();
  }

  private get servers(): readonly EditedServer[] {
    return [this.from, this.to].filter(server => server !== null);
  }

  /** Checks that the app and the server show the same, and nobody shows anything twice. */
  private async check(app: App, calendar: string, server: EditedServer | null): Promise<void> {
    const expected = this.repeats ? ['2025-06-23', '2025-07-08'] : ['2025-06-23'];
    const shown = app.find();
    const isThere = shown.every(({ categoryId }) => categoryId === calendar);
    const days = [datesOf(shown), ...(server ? [await this.thereIn(server)] : [])];
    if (isThere && days.every(dates => `${dates}` === `${expected}`)) return;
    throw new Error(`${calendar} should have ${expected}, but has ${days.join(' and ')}`);
  }

  private async thereIn(server: EditedServer | null): Promise<readonly string[]> {
    const { events } = (await server?.read()) ?? { events: [] };
    return datesOf(events.filter(({ title }) => title === single.title));
  }
}

/** One run of the app. */
class App {
  private readonly transfer: EventTransfer;

  private constructor(
    private readonly device: TestDevice,
    private readonly services: Services,
    private readonly servers: readonly EditedServer[],
  ) {
    this.transfer = openTransfer(services);
  }

  static async start(
    device: TestDevice,
    servers: readonly EditedServer[],
    deadline?: Deadline,
  ): Promise<App> {
    for (const { addresses } of servers) Object.assign(device.servers, addresses);
    const services = await startServices(deadline ? deadlyDevice(device, deadline) : device);
    return new App(device, services, servers);
  }

  async link(): Promise<void> {
    const calendars = this.services.get(calendarAccountManagerKey);
    for (const server of this.servers) await calendars.addAccount(server.newAccount());
    await this.fetch();
  }

  async fetch(): Promise<void> {
    for (const account of this.services.get(calendarAccountManagerKey).accounts) {
      if (account.type === 'local') continue;
      await hurry(this.device, this.services.get(accountSyncKey).syncAccountOnce(account, { force: true }));
    }
  }

  /**
   * The id of a server's calendar. Where two servers have one of the same path, the app calls that of the second by its
   * whole address.
   */
  calendarOf(server: EditedServer | null): string {
    const accounts = this.services
      .get(calendarAccountManagerKey)
      .accounts.filter(({ type }) => type !== 'local' && type !== 'subscription');
    const calendars = server ? (accounts[this.servers.indexOf(server)]?.calendars ?? []) : [];
    return calendars.find(({ id }) => id.endsWith(server?.calendars[0] ?? ''))?.id ?? own;
  }

  add(events: readonly CalendarEvent[]): Promise<void> {
    return this.services.get(eventManagerKey).change(edit => {
      for (const event of events) edit.addEvent(event);
    });
  }

  find(): readonly CalendarEvent[] {
    return this.services.get(eventManagerKey).events.filter(event => event.title === single.title);
  }

  /** Moves the event with the days that were changed alone. */
  async move(categoryId: string): Promise<void> {
    const event = this.find().find(({ recurrenceId }) => recurrenceId === '');
    if (!event || event.categoryId === categoryId) return;
    const moved = this.transfer.transferEvent(event, event.copyWith({ categoryId }), { resume: true });
    await hurry(this.device, moved);
  }

  async resume(): Promise<void> {
    await hurry(this.device, this.transfer.resumeTransfers());
  }
}

function datesOf(events: readonly CalendarEvent[]): readonly string[] {
  return events.flatMap(({ start }) => start?.formatDateKey() ?? []).sort();
}
