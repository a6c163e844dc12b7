import type { RevisionCounter } from '../base/change/change_notifier.ts';
import { ServiceKey } from './services.ts';

export interface AccountHolder {
  /** The nickname, or else the address or number with which the user signs in. */
  readonly name: string;
  /** Address of the profile picture within the app; empty without one. */
  readonly picture: string;
  /** When the account was made, in seconds since 1970; 0 when unknown. */
  readonly createdAt: number;
}

/**
 * Whose account this is, for pages that only show it and lead there. The service exists only when the app has the
 * address of a server; without one, nothing of accounts is shown.
 */
export interface AccountEntry {
  readonly changes: Pick<RevisionCounter, 'listen' | 'value'>;
  /** Kept when the session has ended, until somebody signs in or out. */
  readonly holder: AccountHolder | null;
  readonly isSignedIn: boolean;
  /** Opens the page of the account, also when its session has ended; without an account, the page to sign in. */
  open(): void;
  /** Resolves when the sign-in page is closed, whether or not somebody is signed in by then. */
  signIn(): Promise<void>;
  /**
   * Checks that somebody is signed in, before something that needs an account. When the session has ended it says so
   * and leads to the sign-in page. False: nobody is signed in.
   */
  ensureSignedIn(): Promise<boolean>;
  /** Leads to the page that adds an e-mail address. True once the account has one. */
  bindEmail(): Promise<boolean>;
  /** Asks the service what has changed in the account on other devices. */
  refresh(): Promise<void>;
}

export const accountEntryKey = new ServiceKey<AccountEntry>('accountEntry');
