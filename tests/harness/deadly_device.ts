import type { TestDevice } from '../../host/testing/test_device.ts';
import type { Device } from '../../src/platform/device.ts';
import type { HttpRequest } from '../../src/platform/http.ts';
import type { PreferenceChanges } from '../../src/platform/preferences.ts';
import type { Database } from '../../src/platform/sqlite.ts';

/**
 * Ends the app at one of its waits: nothing that it asks of the device after that is done or answered. Each request and
 * each write has two: before it is done, and after, when nobody hears of it.
 */
export class Deadline {
  waits = 0;
  private isCounting = false;
  private failure: Error | null = null;
  private die = () => {};
  /** Resolves when the app is dead. */
  readonly dead = new Promise<void>(resolve => {
    this.die = resolve;
  });

  constructor(private last = Number.POSITIVE_INFINITY) {}

  start(last = this.last): void {
    this.last = last;
    this.isCounting = true;
  }

  /** Lets what the app does at that wait fail, whether or not it was done. The app lives on. */
  failAt(wait: number, failure: Error): void {
    this.failure = failure;
    this.start(wait);
  }

  /** Ends this. False: there were not that many waits until now. */
  endFailures(): boolean {
    const hasFailed = this.isCounting && this.failure === null;
    this.isCounting = false;
    this.failure = null;
    this.waits = 0;
    return hasFailed;
  }

  async pass<T>(act: () => Promise<T>): Promise<T> {
    await this.wait();
    const result = await act();
    await this.wait();
    return result;
  }

  private async wait(): Promise<void> {
    if (!this.isCounting) return;
    if (this.waits >= this.last && this.failure) {
      const { failure } = this;
      this.failure = null;
      this.last = Number.POSITIVE_INFINITY;
      throw failure;
    }
    if (this.waits >= this.last) {
      this.die();
      await new Promise(() => {});
    }
    this.waits++;
  }
}

/** The same device, for an app that ends at that time. `reopen` of the device itself starts the next one. */
export function deadlyDevice(device: TestDevice, deadline: Deadline): Device {
  const { http, databases, preferences, secrets, oldDatabases, deviceCalendars } = device;
  const deadly = (database: Database): Database => ({
    query: (...asked) => deadline.pass(() => database.query(...asked)),
    execute: (...asked) => deadline.pass(() => database.execute(...asked)),
    batch: statements => deadline.pass(() => database.batch(statements)),
    transaction: work => deadline.pass(() => database.transaction(work)),
    close: () => database.close(),
  });
  return {
    ...device,
    // Preferences are read at once, without a wait.
    preferences: Object.assign(Object.create(preferences) as typeof preferences, {
      write: (changes: PreferenceChanges) => deadline.pass(() => preferences.write(changes)),
    }),
    secrets: {
      read: key => deadline.pass(() => secrets.read(key)),
      write: (key, value) => deadline.pass(() => secrets.write(key, value)),
      remove: key => deadline.pass(() => secrets.remove(key)),
    },
    http: { send: (request: HttpRequest) => deadline.pass(() => http.send(request)) },
    deviceCalendars: {
      areThere: () => deadline.pass(() => deviceCalendars.areThere()),
      list: () => deadline.pass(() => deviceCalendars.list()),
      readEvents: (...asked) => deadline.pass(() => deviceCalendars.readEvents(...asked)),
      readTimeZone: () => deadline.pass(() => deviceCalendars.readTimeZone()),
      write: (...asked) => deadline.pass(() => deviceCalendars.write(...asked)),
    },
    databases: {
      repairs: databases.repairs,
      unread: databases.unread,
      open: async (...asked) => deadly(await databases.open(...asked)),
      openWhenUsed: (...asked) => deadly(databases.openWhenUsed(...asked)),
      remove: name => databases.remove(name),
      exists: name => databases.exists(name),
      vacuum: () => deadline.pass(() => databases.vacuum()),
    },
    oldDatabases: {
      get names() {
        return oldDatabases.names;
      },
      read: name => deadline.pass(() => oldDatabases.read(name)),
      finish: (...asked) => deadline.pass(() => oldDatabases.finish(...asked)),
    },
  };
}
