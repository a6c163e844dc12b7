import type { JsonObject } from '../../base/text/json_object.ts';
import type { CalendarAccount } from '../../events/calendars/calendar_account.ts';
import type { CalendarCategory } from '../../events/calendars/calendar_category.ts';
import type { TransferSnapshot } from './transfer_snapshot.ts';

/** What a move remembers of its copy. What is kept is stored before anything else happens. */
export interface TransferState {
  /** All that identifies the copy follows from this key, so that a second try finds it. */
  readonly key: string;
  readonly values: JsonObject;
  keep(changes: JsonObject): Promise<void>;
}

/** One calendar outside that an event leaves or enters. Each step can be done again after it was broken off. */
export interface TransferProviderAdapter {
  /** Fails where the calendar may not be written. */
  checkTransferPermissions(needs: {
    readonly forCreate?: boolean;
    readonly forDelete?: boolean;
  }): Promise<void>;
  /** Reads an event with all that belongs to it. Null, where that is allowed: the server has it no more. */
  readTransferSeries(
    remoteId: string,
    options?: { readonly allowMissing?: boolean },
  ): Promise<TransferSnapshot | null>;
  /** Gives the copy as the server has it. Fails unless that says the same. */
  createOrVerifyTargetCopy(copy: TransferSnapshot, state: TransferState): Promise<TransferSnapshot>;
  /** Deletes the source. False when it is not what was noted any more: then it stays. */
  verifyAndDeleteSource(noted: TransferSnapshot): Promise<boolean>;
}

/** A calendar outside, and whether the move has to stop: its owner or its account has changed. */
export interface SideNeeds {
  readonly account: CalendarAccount;
  readonly category: CalendarCategory;
  readonly isStopped: () => boolean;
}
