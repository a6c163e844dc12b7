import type { CalendarAccountType, SyncEntityType, SyncOperationType } from '../app_state/enumerations.ts';
import type { JsonObject } from '../base/text/json_object.ts';

/** Whose server has to hear of a change: the product's own cloud, or that of the account with its calendar. */
export type Destination = 'cloud' | CalendarAccountType;

/**
 * All that the queue of outgoing changes knows of one kind of record. It is said in a file beside the store, which hands
 * it to `SyncQueueManager.addKind` as it starts.
 */
export interface SyncedKind<Item extends object = object> {
  readonly entityType: SyncEntityType;
  /** Whether all records are in memory. Until then nothing of this kind is sent. */
  readonly isLoaded: boolean;
  /** The kind with the lowest number goes first: what others belong to before them. */
  readonly priority: number;
  /** The priority of deletions, where they come after those of what belongs to the record. */
  readonly deletionPriority?: number;

  /** All records, as they are stored now. */
  records(): Iterable<Item>;
  find(id: string): Item | null;
  idOf(record: Item): string;
  /** The id that the server gave the record; empty until then. */
  remoteIdOf(record: Item): string;
  /**
   * Whether the row of the record says that the server does not have it as it is. Such a record is queued again when
   * its entry is missing.
   */
  isUnsent(record: Item): boolean;
  /**
   * Whether every device has the record from the start: its deletion is sent, though the server may never have had it.
   */
  isBuiltIn?(record: Item): boolean;
  /**
   * A record that all devices have from the start, without what a person has done to it here: what differs was changed
   * here, and only that goes over what an account has made of it. Null: somebody has made the record here.
   */
  asItCame?(record: Item): Item | null;
  /** Whether nobody would miss the record: it is empty, or only comes with the app. */
  isNothing?(record: Item): boolean;
  /** Whether the record is deleted, for kinds that keep deleted ones until the server knows. */
  isDeleted?(record: Item): boolean;

  /** What the user calls it. */
  titleOf(record: Item): string;
  /** Where the user finds it, such as its account and its calendar. */
  placeOf?(record: Item): readonly string[];

  /** The record as it lies in the queue. */
  toPayload(record: Item): JsonObject;
  fromPayload(payload: JsonObject): Item;
  /**
   * For a field of the payload, the one that it follows: when a series is cut, the days that it leaves out go to its
   * later part.
   */
  readonly follows?: Readonly<Record<string, string>>;
  /** The record as it is stored, where the queue holds less of it. It must come back after a sign-out as it was. */
  toRow?(record: Item): JsonObject;
  fromRow?(row: JsonObject): Item;
  /** What a deletion tells beside ids, if anything. */
  deletionPayload?(record: Item): JsonObject;
  /**
   * The entry keys of what the record goes with when that is deleted. Where the deletion is taken back, the record
   * comes back too.
   */
  ownersOf?(record: Item): readonly string[];
  /**
   * The entry keys of what the record lies in, where that is more than its owners. It must find its place again after a
   * sign-out.
   */
  placesOf?(record: Item): readonly string[];
  /**
   * The key for the remote ids of what goes with a deleted record, where a deletion names them. Such a deletion is sent
   * before the record may return.
   */
  readonly deletedPartsKey?: string;

  categoryIdOf?(record: Item): string;
  /**
   * Who has to hear of changes in this calendar; the cloud where a kind does not say it. Null: the calendar is gone,
   * and nobody has to hear of them any more.
   */
  destinationOf?(categoryId: string): Destination | null;
  /** Whether the record belongs to something that the cloud does not know yet. */
  isWaitingForParent?(record: Item): boolean;

  /**
   * Notes that the server has `sent`: stores the ids that it answered, and takes the unsent mark away if that very
   * version is still the stored one. What the user has changed meanwhile stays, with its mark. Both are the stored
   * record itself where the user does not want it to be sent.
   */
  acknowledge(sent: Item, answered: Item): Promise<unknown>;
  /**
   * Makes the record again what the server of a linked account has, when the user gives up a change that this has not
   * taken. `previous` is null where the server does not have it, or nobody here knows how.
   */
  putBack?(id: string, previous: Item | null): Promise<unknown>;

  /**
   * Stores what is being written, before an account leaves this device. Gives the ids of those records of which there
   * is more in a draft than could be stored: they are unsent, too. Fails where words would be lost.
   */
  saveDrafts?(): Promise<ReadonlySet<string>>;

  /**
   * Takes off this device what `goes` with an account, of all that is meant for the cloud, in one change that nobody
   * sends. What every device starts with is there again, as on a new one. Kinds are asked in the opposite order of
   * `priority`. `goes` is asked within the change: somebody may work on.
   */
  takeOff?(goes: (record: Item) => boolean): Promise<unknown>;
  /**
   * Takes in what an account had not sent when it left, now that it is back: these records are stored as they were, in
   * place of what has their ids, and `deletedIds` go. Nobody sends that.
   */
  takeIn?(records: readonly Item[], deletedIds: ReadonlySet<string>): Promise<unknown>;
}

/** A change on its way. */
export interface OutgoingChange<Item extends object = object> {
  readonly entityType: SyncEntityType;
  readonly id: string;
  /** "create" also for what was deleted there and has come back here. */
  readonly operation: SyncOperationType;
  /** The record as it is stored now. Null: it is deleted, and its kind keeps nothing of it. */
  readonly record: Item | null;
  /**
   * The record as the server had it before the first unsent change, be it as a part of another record: what is equal
   * need not be sent. Null: not known.
   */
  readonly previous: Item | null;
  /** The id that the server gave the record. Empty: it never told one. */
  readonly remoteId: string;
  /** The calendar or list, for kinds that have one; else empty. */
  readonly categoryId: string;
  /**
   * What the first request to create it said, if one has left and its answer never came. The record may be there then
   * without our knowing its id: a creation must find it instead of making a second one, a deletion must find it too.
   */
  readonly firstCreate: string | null;
  /** For a deletion whose kind names them: the server's ids of what goes with the record. */
  readonly deletedParts?: readonly string[] | undefined;
  /**
   * Called before a request that creates the record leaves: resolves when that is stored. Fails when nobody wants the
   * record any more. `sent` is the record where the request says all of it: the next try is compared with that, since
   * others may have changed it by then.
   */
  noteCreate(request: string, sent?: Item): Promise<void>;
}

/** A change that has not arrived, or of which nobody knows whether it has. */
export interface SendFailure {
  readonly isSent: false;
  /** A result code of the cloud or an HTTP status: it decides whether to try again, and what the user reads. */
  readonly code?: number | undefined;
  /** Found on this side or told by an outside calendar: shown as it is. */
  readonly text?: string | undefined;
  /** Whether the server has surely not acted, as when no request has reached it. */
  readonly neverLeft?: boolean | undefined;
  /** Whether nothing is wrong with the change: it goes, without an error, once its sender is ready again. */
  readonly isPostponed?: boolean | undefined;
}

export type SendResult<Item extends object = object> =
  /** The record as it was sent, with the ids and version tags that the server gave. Nothing else of it is stored. */
  | { readonly isSent: true; readonly record?: Item | undefined }
  /** The server had an earlier version, which now has its id. The change itself is still to be sent. */
  | { readonly isSent: false; readonly known: Item }
  | SendFailure;

interface Sender {
  /** Whether changes can go now. If not, they wait, untried and without an error. */
  isReady?(): boolean;
  /** Whether this version of the app can send records of this kind. */
  takes?(entityType: SyncEntityType): boolean;
  /** Ends a pause after failures: the reason may be gone. One that the server has asked for goes on. */
  endRest?(): void;
  /** Whether the sender notes what it sends (`noteSent`), so that `previous` stays exactly what the server had. */
  readonly keepsSent?: boolean;
  /** For how many milliseconds the server is still left alone. */
  readonly restLeft?: number;
}

/** Brings changes to one kind of server. `SyncQueueManager.addSender` takes it. */
export interface ChangeSender<Item extends object = object> extends Sender {
  /** Sends one change at a time. What this throws counts as a failure that may pass. */
  send(change: OutgoingChange<Item>): Promise<SendResult<Item>>;
}

/** For a server that takes several changes of one kind with one request. */
export interface BatchSender extends Sender {
  /**
   * Sends changes that are all deletions, or none of them. Gives the results of as many as it has sent, from the first
   * on.
   */
  sendTogether(changes: readonly OutgoingChange[]): Promise<readonly SendResult[]>;
}
