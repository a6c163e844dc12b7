import { setImmediate as nextTurn } from 'node:timers/promises';
import { createTestDevice, type TestDevice } from '../../host/testing/test_device.ts';
import { OpenedPages } from '../../src/app/shell/opened_pages.ts';
import { _appInit } from '../../src/app/start/app_init.ts';
import { createServices } from '../../src/app/start/app_services.ts';
import { appMomentsKey } from '../../src/app_state/app_moments.ts';
import type { Services } from '../../src/app_state/services.ts';
import { ValueNotifier } from '../../src/base/change/change_notifier.ts';
import { cloudEngineKey } from '../../src/cloud/cloud_engine.ts';
import { syncTriggersKey } from '../../src/cloud/live/sync_triggers.ts';
import { syncQueueManagerKey } from '../../src/cloud/queue/sync_queue_manager.ts';
import type { ApiResult } from '../../src/cloud/session/api_result.ts';
import { CloudRequestThrottle } from '../../src/cloud/session/request_throttle.ts';
import { userManagerKey } from '../../src/cloud/session/user_manager.ts';
import { SqlError } from '../../src/platform/sqlite.ts';
import { type TodoManager, todoManagerKey } from '../../src/todos/changes/todo_manager.ts';
import { sentForm, type TestService } from '../servers/test_service.ts';
import { Deadline, deadlyDevice } from './deadly_device.ts';
import { preparePhoneDatabases } from './phone_databases.ts';

const phoneAbilities = {
  otherServers: false,
  ringsWhenClosed: false,
  ownAssistant: false,
  keepsData: false,
};

/** One of the devices of an account, with the whole app on it. */
export class CloudDevice implements AsyncDisposable {
  services!: Services;
  /** Throws for a record that this device is to be unable to read. */
  check: (clientId: string) => void = () => {};
  private deadline = new Deadline(0);

  private constructor(
    public device: TestDevice,
    private readonly isLive: boolean,
  ) {}

  /** Starts a device. Only one that is live begins to sync by itself. `prepare` puts something on it before. */
  static async start(
    service: Pick<TestService, 'address'>,
    { isLive = false, isPhone = false, prepare = async (_: TestDevice) => {} } = {},
  ): Promise<CloudDevice> {
    const device = await createTestDevice({
      service: service.address,
      ...(isPhone && { abilities: phoneAbilities, openDatabases: await preparePhoneDatabases() }),
    });
    await prepare(device);
    const cloudDevice = new CloudDevice(await device.reopen(), isLive);
    await cloudDevice.startApp();
    return cloudDevice;
  }

  get todos(): TodoManager {
    return this.services.get(todoManagerKey);
  }

  get engine() {
    return this.services.get(cloudEngineKey);
  }

  get queue() {
    return this.services.get(syncQueueManagerKey);
  }

  get users() {
    return this.services.get(userManagerKey);
  }

  async signIn(email: string, password: string): Promise<ApiResult> {
    const { users } = this;
    const fields = { email, password: sentForm(password) };
    const { data } = await users.postJson('/user/login/email', fields);
    return users.applySignInResponse(data ?? {});
  }

  /** Ends the app between any two steps of what it does, and starts it again. `meanwhile` does something to its files. */
  async kill(meanwhile = async (_: TestDevice) => {}): Promise<void> {
    this.deadline.start(0);
    this.device = await this.device.reopen();
    await meanwhile(this.device);
    await this.startApp();
  }

  /** As `kill`, at that wait of the work that is begun. False: it was over before. */
  async killDuring(work: () => Promise<unknown>, wait: number): Promise<boolean> {
    this.deadline.start(wait);
    const ended = work().then(() => false);
    const isDead = await Promise.race([ended, this.deadline.dead.then(() => true)]);
    await this.kill();
    return isDead;
  }

  /** Lets one thing fail that the app asks of the device during the work. Null: the work was over before. */
  async failDuring<T>(work: () => Promise<T>, wait: number): Promise<T | null> {
    this.deadline.failAt(wait, new SqlError('full', 'ENOSPC'));
    const outcome = await work();
    return this.deadline.endFailures() ? outcome : null;
  }

  async [Symbol.asyncDispose](): Promise<void> {
    this.services.get(syncTriggersKey).stop();
    this.deadline.start();
    await this.device.dispose();
  }

  /** Lets time pass and pulls, until nothing is on its way any more. */
  async catchUp(): Promise<void> {
    const { clock, http } = this.device;
    clock.advance(300_000);
    // Time passes for answers that never come, but slowly while requests are under way: on a busy machine others take
    // long, too.
    const passing = setInterval(() => clock.advance(http.underWay > 0 ? 25 : 100), 5);
    await this.engine.pullAll();
    for (let turn = 0; turn < 10; turn++) {
      await nextTurn();
      await this.queue.whenQuiet();
    }
    clearInterval(passing);
  }

  /** Syncs until all has come and gone, however busy the machine is. What this version cannot send stays. */
  async settle(): Promise<void> {
    const isUnsent = () => this.queue.waiting.some(({ entityType }) => this.engine.kindOf(entityType));
    do await this.catchUp();
    while (!this.engine.lastPullSucceeded || isUnsent());
  }

  private async startApp(): Promise<void> {
    this.deadline = new Deadline(0);
    const device = deadlyDevice(this.device, this.deadline);
    const page = { isVisible: new ValueNotifier(true), vibrate() {} };
    this.services = createServices(device, page, new OpenedPages());
    // This joins first, and so runs before anything is pulled.
    this.services.get(appMomentsKey).join('CloudDevice', {
      started: () => {
        this.checkRows();
        if (!this.isLive) Object.assign(this.services.get(syncTriggersKey), { start() {} });
      },
    });
    await _appInit(device, this.services);
    // Tests do not spare the service: its requests need not wait for one another.
    const { clock } = this.device;
    const throttle = new CloudRequestThrottle(clock, () => clock.instant);
    Object.assign(this.services.get(userManagerKey).api, { throttle });
  }

  private checkRows(): void {
    for (const entityType of ['todo', 'event', 'record', 'recordCategory', 'arrange', 'course'] as const) {
      const kind = this.engine.kindOf(entityType);
      if (!kind) continue;
      this.engine.addKind({
        ...kind,
        fromRow: (row, present) => {
          this.check(row.clientId);
          return kind.fromRow(row, present);
        },
      });
    }
  }
}
