import type { RevisionCounter } from '../base/change/change_notifier.ts';
import { ServiceKey } from './services.ts';

export interface AccountHolder {
  /** The nickname, or what they sign in with. */
  readonly name: string;
  /** Its address within the app; empty without a picture. */
  readonly picture: string;
  /** Seconds since 1970, 0 when nobody knows. */
  readonly createdAt: number;
}

/**
 * Whose account this is, for pages that only show it and lead there. It is there only when the app has the address of a
 * service; without one, nothing of accounts is shown.
 */
export interface AccountEntry {
  readonly changes: Pick<RevisionCounter, 'listen' | 'value'>;
  /** They stay when the session has ended, until somebody signs in or out. */
  readonly holder: AccountHolder | null;
  readonly isSignedIn: boolean;
  /** Its page, also when the session has ended; without an account the one to sign in. */
  open(): void;
  /** Resolves when the sign-in page is closed, whether or not somebody is signed in by then. */
  signIn(): Promise<void>;
  /** For what needs an account. Where a session has ended it says so, and leads to the sign-in page. False: nobody is signed in. */
  ensureSignedIn(): Promise<boolean>;
  /** Leads to the page that adds an e-mail address. True once the account has one. */
  bindEmail(): Promise<boolean>;
  /** Asks the service what has changed elsewhere. */
  refresh(): Promise<void>;
}

export const accountEntryKey = new ServiceKey<AccountEntry>('accountEntry');
