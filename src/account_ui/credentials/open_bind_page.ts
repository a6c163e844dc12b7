import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';
import type { AddressKind } from './address_kinds.ts';

export interface BindPageInput {
  readonly kind: AddressKind;
  readonly onClosed: (isBound: boolean) => void;
}

export const bindPageKey = new PageKey<BindPageInput>('bind_address');

/** True once the address belongs to the account. */
export function openBindEmailPage(services: Services): Promise<boolean> {
  return openBindPage(services, 'email');
}

/** True once the number belongs to the account. */
export function openBindPhonePage(services: Services): Promise<boolean> {
  return openBindPage(services, 'phone');
}

function openBindPage(services: Services, kind: AddressKind): Promise<boolean> {
  return new Promise(onClosed => {
    services.get(pageOpenerKey).open(bindPageKey, { kind, onClosed });
  });
}
