import { ServiceKey } from '../../app_state/services.ts';
import type { Listenable } from '../../base/change/change_notifier.ts';
import type { JsonObject } from '../../base/text/json_object.ts';
import type { Cancel } from '../../base/time/clock.ts';

/** `isOpened`: the user has pressed its notice. */
export type TakePush = (message: JsonObject, isOpened: boolean) => void;

/** Brings messages of the service to a device on which no window is open. Computers have none. */
export interface PushService {
  /** Where this device is reached; empty for nowhere. Whoever knows it can write there, so it is in no log. */
  readonly registrationId: Listenable & { readonly value: string };
  /** Also what was pressed before anybody listened. */
  listen(take: TakePush): Cancel;
}

export const pushServiceKey = new ServiceKey<PushService>('pushService');
