import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import { userManagerKey } from '../../cloud/session/user_manager.ts';
import { toastCenterKey } from '../../ui_common/feedback/toast_center.ts';
import type { AddressKind } from './address_kinds.ts';

export interface BindPageInput {
  readonly kind: AddressKind;
  readonly onClosed: (isBound: boolean) => void;
}

export const bindPageKey = new PageKey<BindPageInput>('bind_address');

/** Asks for an e-mail address. True once it belongs to the account. */
export function openBindEmailPage(services: Services): Promise<boolean> {
  return openBindPage(services, 'email');
}

/** Asks for a phone number. True once it belongs to the account. */
export function openBindPhonePage(services: Services): Promise<boolean> {
  return openBindPage(services, 'phone');
}

async function openBindPage(services: Services, kind: AddressKind): Promise<boolean> {
  if (services.get(userManagerKey).isDemoSession) {
    services.get(toastCenterKey).showOverlayToast('演示账号不支持绑定');
    return false;
  }
  return new Promise(onClosed => {
    services.get(pageOpenerKey).open(bindPageKey, { kind, onClosed });
  });
}
