import type { Listenable } from '../base/change/change_notifier.ts';

export interface TimeZonePort {
  /** The name of the zone that the device is set to, such as "Asia/Shanghai". */
  currentName(): Promise<string>;
  /** All names that the device offers. */
  availableNames(): Promise<readonly string[]>;
  /** Notifies when the device was set to another zone while the app runs. */
  readonly changes: Listenable;
}
