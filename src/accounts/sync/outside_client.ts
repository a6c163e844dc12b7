import type { ChangeSender } from '../../cloud/synced_kind.ts';
import type { AccountChanges, CalendarAccount } from '../../events/calendars/calendar_account.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { CalendarEvent } from '../../events/model/calendar_event.ts';

export interface SyncOptions {
  /** Whether to fetch all, not only what the server says has changed. */
  readonly force?: boolean | undefined;
  /** Whether the account is being tried out and not stored yet. */
  readonly isNewAccount?: boolean | undefined;
  /** Tells, again and again, whether whoever wanted this has given up. */
  readonly isCancelled?: (() => boolean) | undefined;
}

/** What a client is told of one run. */
export interface SyncRun extends SyncOptions {
  /**
   * True once the run was given up, or its account or calendar is gone. To be asked right before each write, in the same
   * turn: what is written after it comes back to somebody who has deleted it.
   */
  readonly shouldStop: () => boolean;
}

/** How one kind of account is fetched. `AccountSync.addClient` takes it, and with it that kind exists. */
export interface OutsideClient {
  /**
   * Fetches the events of one calendar. False when they could not be fetched or the run has stopped. What was not read
   * to its end deletes nothing, and what the user has changed and nobody has sent yet stays as it is.
   */
  pullEvents(category: CalendarCategory, account: CalendarAccount, run: SyncRun): Promise<boolean>;
  /**
   * Brings the list of calendars in step with the server, then the events of those that have changed
   * (`AccountSync.pullCategoryEvents`). Fails when that is not possible. Without it the list is the user's alone, and
   * all calendars that are switched on are pulled.
   */
  refreshCalendars?(account: CalendarAccount, run: SyncRun): Promise<void>;
  /**
   * Lets the user in at the server: for a new account, or once more for one that is stored. Gives what the account has from
   * then on; null when the user has turned away. Fails where there is no way in, or nothing to fetch.
   */
  signIn?(account: CalendarAccount): Promise<AccountChanges | null>;
  /** Whether the server does not let the account in, as with an old password: only the user can change that. */
  isRefusal?(error: unknown): boolean;
  /** What the user reads when something has failed. Null: only that it has. */
  describeError?(error: unknown): string | null;
}

/** Accounts that are read and written. */
export interface OutsideAccounts {
  readonly client: OutsideClient;
  readonly sender: ChangeSender<CalendarEvent>;
}
