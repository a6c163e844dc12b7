import { ServiceKey } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';

/** Brings messages of the service to a device on which no window is open. Computers have none. */
export interface PushService {
  /**
   * Where this device is reached by whoever has the other half of the key; null where the user has not allowed notices.
   * Whoever knows it can write there, so it is in no log.
   */
  subscribe(key: string): Promise<string | null>;
  /** Also without a network. */
  unsubscribe(): Promise<void>;
  /** To the notices that are pressed, also before anybody listened. */
  listen(open: (message: JsonObject) => void): void;
}

export const pushServiceKey = new ServiceKey<() => Promise<PushService>>('pushService');
