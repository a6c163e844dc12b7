import { ServiceKey } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';

/** By its path at the service. */
export interface LaterRequest {
  readonly path: string;
  readonly body: JsonObject;
}

/** In sight on the phone, also after the app was closed. */
export interface ShownNotice {
  readonly fields: JsonObject;
  close(): void;
}

/** Brings messages of the service to a device on which no window is open. Computers have none. */
export interface PushService {
  /**
   * Where this device is reached by whoever has the other half of the key; null where the user has not allowed notices.
   * Whoever knows it can write there, so it is in no log.
   */
  subscribe(key: string): Promise<string | null>;
  /** Also without a network. */
  unsubscribe(): Promise<void>;
  /**
   * In place of those before: what the service has yet to hear. Should the app be closed, the phone sends it as soon as it has a
   * network. False where it cannot.
   */
  sendLater(requests: readonly LaterRequest[]): boolean;
  findNotices(): Promise<readonly ShownNotice[]>;
  /** To the notices that are pressed, also before anybody listened. */
  listen(open: (message: JsonObject) => void): void;
}

export const pushServiceKey = new ServiceKey<() => Promise<PushService>>('pushService');
