import { PageKey, pageOpenerKey } from '../../app_state/page_opener.ts';
import type { Services } from '../../app_state/services.ts';

/**
 * How the user proves that the account is theirs: with the old password, or with a code to the phone or the e-mail
 * address.
 */
export type PasswordMode = 'loggedIn' | 'phoneReset' | 'emailReset';

interface PasswordPageOptions {
  readonly title: string;
  /** The way that is shown first, if the account can do it. */
  readonly mode: PasswordMode;
  /** The number or e-mail address that the user has typed already, when they cannot sign in. */
  readonly account?: string | undefined;
}

export interface PasswordPageInput extends PasswordPageOptions {
  readonly onClosed: (isChanged: boolean) => void;
}

export const passwordPageKey = new PageKey<PasswordPageInput>('password');

/** Opens the page for a new password. True once that is changed. */
export function openPasswordPage(services: Services, options: PasswordPageOptions): Promise<boolean> {
  return new Promise(onClosed => {
    services.get(pageOpenerKey).open(passwordPageKey, { ...options, onClosed });
  });
}
