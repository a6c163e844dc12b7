import { StartOnce } from '../../base/async/start_once.ts';
import type { Secrets } from '../../platform/secrets.ts';

const deviceIdKey = 'deviceUniqueId';

/**
 * The id of this device. Each data folder is a device of its own: two would take each other's reminders. A copy on
 * another machine cannot read the id among the secrets, and makes another one.
 */
export class DeviceId {
  private readonly made: StartOnce<string>;

  constructor(secrets: Secrets) {
    this.made = new StartOnce(async () => {
      const stored = await secrets.read(deviceIdKey);
      if (stored) return stored;
      const id = crypto.randomUUID();
      // A full disk keeps nobody from signing in.
      await secrets.write(deviceIdKey, id).catch(error => console.error('[DeviceId]', error));
      return id;
    });
  }

  read(): Promise<string> {
    return this.made.run();
  }
}
