import { StartOnce } from '../../base/async/start_once.ts';
import type { Preferences } from '../../platform/preferences.ts';

const deviceIdKey = 'deviceUniqueId';

/** Each data folder is a device of its own: two on one machine would take each other's reminders. */
export class DeviceId {
  private readonly made: StartOnce<string>;

  constructor(preferences: Preferences) {
    this.made = new StartOnce(async () => {
      const stored = preferences.getString(deviceIdKey);
      if (stored) return stored;
      const id = crypto.randomUUID();
      // A full disk keeps nobody from signing in.
      await preferences.write({ [deviceIdKey]: id }).catch(error => console.error('[DeviceId]', error));
      return id;
    });
  }

  read(): Promise<string> {
    return this.made.run();
  }
}
