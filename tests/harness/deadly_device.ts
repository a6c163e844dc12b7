import type { TestDevice } from '../../host/testing/test_device.ts';
import type { Device } from '../../src/platform/device.ts';
import type { HttpRequest } from '../../src/platform/http.ts';
import type { Database } from '../../src/platform/sqlite.ts';

/**
 * Ends the app at one of its waits: nothing that it asks of the device after that is done or answered. Each request and
 * each write has two: before it is done, and after, when nobody hears of it.
 */
export class Deadline {
  waits = 0;
  private isCounting = false;
  private die = () => {};
  /** Resolves when the app is dead. */
  readonly dead = new Promise<void>(resolve => {
    this.die = resolve;
  });

  constructor(private readonly last = Number.POSITIVE_INFINITY) {}

  start(): void {
    this.isCounting = true;
  }

  async pass<T>(act: () => Promise<T>): Promise<T> {
    await this.wait();
    const result = await act();
    await this.wait();
    return result;
  }

  private async wait(): Promise<void> {
    if (!this.isCounting) return;
    if (this.waits >= this.last) {
      this.die();
      await new Promise(() => {});
    }
    this.waits++;
  }
}

/** The same device, as an app has it that will end at that time. `reopen` of the device itself starts the next one. */
export function deadlyDevice(device: TestDevice, deadline: Deadline): Device {
  const { http, databases } = device;
  const deadly = (database: Database): Database => ({
    query: (...asked) => deadline.pass(() => database.query(...asked)),
    execute: (...asked) => deadline.pass(() => database.execute(...asked)),
    batch: statements => deadline.pass(() => database.batch(statements)),
    transaction: work => deadline.pass(() => database.transaction(work)),
    close: () => database.close(),
  });
  return {
    ...device,
    http: { send: (request: HttpRequest) => deadline.pass(() => http.send(request)) },
    databases: {
      repairs: databases.repairs,
      unread: databases.unread,
      open: async (...asked) => deadly(await databases.open(...asked)),
      openWhenUsed: (...asked) => deadly(databases.openWhenUsed(...asked)),
      remove: name => databases.remove(name),
      exists: name => databases.exists(name),
    },
  };
}
