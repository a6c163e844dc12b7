import { ServiceKey } from '../../app_state/services.ts';
import type { JsonObject } from '../../base/text/json_object.ts';

/** A request to the service, by its path there, that is sent later. */
export interface LaterRequest {
  readonly path: string;
  readonly body: JsonObject;
}

/** A notice that is in sight on the phone, also after the app was closed. */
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
  /** Ends the subscription, also without a network. */
  unsubscribe(): Promise<void>;
  /**
   * Leaves with the phone what the service has yet to hear, in place of what was left before. Should the app be closed,
   * the phone sends it as soon as it has a network. False where it cannot.
   */
  sendLater(requests: readonly LaterRequest[]): boolean;
  findNotices(): Promise<readonly ShownNotice[]>;
  /** Listens to the notices that are pressed, also to those from before anybody listened. */
  listen(open: (message: JsonObject) => void): void;
}

export const pushServiceKey = new ServiceKey<() => Promise<PushService>>('pushService');
