import { vi } from 'vitest';
import { createTestDevice, type TestDevice } from '../../host/testing/test_device.ts';
import { accountSyncKey } from '../../src/accounts/sync/account_sync.ts';
import { linkAccount } from '../../src/accounts/ui/link_account.ts';
import { startServices } from '../../src/app/start/fixtures/start_services.ts';
import type { Services } from '../../src/app_state/services.ts';
import { DateTime } from '../../src/base/time/date_time.ts';
import { type SyncQueueManager, syncQueueManagerKey } from '../../src/cloud/queue/sync_queue_manager.ts';
import type { CalendarAccount } from '../../src/events/calendars/calendar_account.ts';
import { calendarAccountManagerKey } from '../../src/events/calendars/calendar_account_manager.ts';
import type { CalendarEvent } from '../../src/events/model/calendar_event.ts';
import { type EventManager, eventManagerKey } from '../../src/events/store/event_manager.ts';
import type { ServerAddresses } from '../../src/platform/device.ts';
import type { StandIn } from '../servers/stand_in.ts';

type Service = StandIn & { readonly addresses: ServerAddresses };

/** The app with an account at a made-up service, in the morning of 18 June 2025. `await using` ends both. */
export class LinkedApp<Server extends Service> implements AsyncDisposable {
  /** All that was logged. */
  readonly logged: string[] = [];
  services!: Services;
  events!: EventManager;
  queue!: SyncQueueManager;

  private constructor(
    readonly type: 'google' | 'outlook',
    readonly server: Server,
    public device: TestDevice,
  ) {}

  static async start<Server extends Service>(
    type: 'google' | 'outlook',
    server: Server,
  ): Promise<LinkedApp<Server>> {
    const device = await createTestDevice({ now: DateTime.wall(2025, 6, 18, 8) });
    const app = new LinkedApp(type, server, device);
    const log = (...words: unknown[]) => void app.logged.push(words.join(' '));
    for (const level of ['info', 'warn', 'error'] as const) vi.spyOn(console, level).mockImplementation(log);
    await app.open();
    return app;
  }

  get account(): CalendarAccount {
    const found = this.services
      .get(calendarAccountManagerKey)
      .accounts.find(({ type }) => type === this.type);
    if (!found) throw new Error('No account');
    return found;
  }

  /** The events with the days that they leave out. */
  get shown(): readonly string[] {
    return this.events.events
      .map(({ title, start, end, exDates }) => {
        const [from, to] = [start, end].map(time => time?.toIso().slice(8, 16).replace('T00:00', ''));
        const without = exDates?.map(({ day }) => day).sort();
        return `${title} ${from} ${to}${without ? ` without ${without}` : ''}`;
      })
      .sort();
  }

  async restart(): Promise<void> {
    this.device = await this.device.reopen();
    await this.open();
  }

  async link(): Promise<void> {
    await linkAccount(this.services, this.type);
    this.server.requests.length = 0;
  }

  update({ force = true } = {}): Promise<void> {
    return this.services.get(accountSyncKey).syncAccountOnce(this.account, { force });
  }

  /** Lets time pass until all changes have arrived. */
  async sent(): Promise<void> {
    await this.queue.persistAndProcess();
    await vi.waitFor(
      () => {
        this.device.clock.advance(1_000);
        const calendars = this.account.calendars.map(({ id }) => id);
        const waiting = this.queue.waiting.filter(({ categoryId }) => calendars.includes(categoryId));
        if (waiting.length > 0) {
          const reasons = waiting.map(({ errorMessage }) => errorMessage);
          throw new Error(`Something waits: ${reasons.join()}`);
        }
      },
      { timeout: 10_000, interval: 10 },
    );
  }

  /** Lets time pass until the server has refused something several times. */
  async refused(): Promise<void> {
    await this.queue.persistAndProcess();
    await vi.waitFor(
      () => {
        this.device.clock.advance(1_000);
        if (this.queue.refusals.length === 0) throw new Error('Nothing was refused');
      },
      { timeout: 10_000, interval: 10 },
    );
  }

  find(title: string): CalendarEvent {
    const event = this.events.events.find(one => one.title === title);
    if (!event) throw new Error(`No event ${title}`);
    return event;
  }

  change(title: string, changes: Partial<CalendarEvent>): Promise<unknown> {
    return this.events.saveEvent(this.find(title).id, event => event.copyWith(changes));
  }

  async [Symbol.asyncDispose](): Promise<void> {
    await this.device.dispose();
    await this.server[Symbol.asyncDispose]();
  }

  private async open(): Promise<void> {
    Object.assign(this.device.servers, this.server.addresses);
    this.device.links.visit = address => fetch(`${address}&answer=allow`);
    this.services = await startServices(this.device);
    this.events = this.services.get(eventManagerKey);
    this.queue = this.services.get(syncQueueManagerKey);
    await this.queue.init();
  }
}
