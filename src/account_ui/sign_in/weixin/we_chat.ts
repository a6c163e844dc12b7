import { ServiceKey } from '../../../app_state/services.ts';
import type { Cancel } from '../../../base/time/clock.ts';

type WeChatPurpose = 'login' | 'bind';

export interface WeChatAuthResponse {
  /** How it went: 0 success, -2 cancelled, -4 refused. */
  readonly errCode: number;
  readonly code?: string | undefined;
  /** The purpose of the request. */
  readonly state?: string | undefined;
}

/** WeChat on the same device. On computers there is none that answers. */
export interface WeChat {
  /** Asks WeChat for the user. False when it did not take the request. The answer comes later, to whoever listens. */
  requestAuthorisation(request: {
    readonly scope: 'snsapi_userinfo';
    readonly state: WeChatPurpose;
    readonly nonAutomatic: boolean;
  }): Promise<boolean>;
  listen(answer: (response: WeChatAuthResponse) => void): Cancel;
}

export const weChatKey = new ServiceKey<WeChat>('weChat');

export function askWeChat(
  weChat: Pick<WeChat, 'requestAuthorisation'>,
  state: WeChatPurpose,
): Promise<boolean> {
  return weChat.requestAuthorisation({ scope: 'snsapi_userinfo', state, nonAutomatic: false });
}
