import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';

/** With the old password, or with a code to the phone or the e-mail address. */
export type PasswordMode = 'loggedIn' | 'phoneReset' | 'emailReset';

interface PasswordPageOptions {
  readonly title: string;
  /** The first one, if the account can do it. */
  readonly mode: PasswordMode;
  /** What somebody who cannot sign in has typed already: a number or an e-mail address. */
  readonly account?: string | undefined;
}

export interface PasswordPageInput extends PasswordPageOptions {
  readonly onClosed: (isChanged: boolean) => void;
}

export const passwordPageKey = new PageKey<PasswordPageInput>('password');

/** True once the password is changed. */
export function openPasswordPage(services: Services, options: PasswordPageOptions): Promise<boolean> {
  return new Promise(onClosed => {
    services.get(pageOpenerKey).open(passwordPageKey, { ...options, onClosed });
  });
}
