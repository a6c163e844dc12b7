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
  /** Memory holds all of them. Until then nothing of this kind is sent. */
  readonly isLoaded: boolean;
  /** The lowest goes first: what others belong to before them. */
  readonly priority: number;
  /** Of a deletion, where it comes after that of what belongs to the record. */
  readonly deletionPriority?: number;

  /** As they are stored now. */
  records(): Iterable<Item>;
  find(id: string): Item | null;
  idOf(record: Item): string;
  /** The server's id; empty until it has one. */
  remoteIdOf(record: Item): string;
  /** Its row says that the server does not have it as it is. Such a record is queued again when its entry is missing. */
  isUnsent(record: Item): boolean;
  /** Every device has it from the start: its deletion is sent, though the server may never have had it. */
  isBuiltIn?(record: Item): boolean;
  /**
   * The record without what a person has done to it, where all devices have that: what differs was changed here, and only
   * that goes over what an account has made of it. Null: somebody has made it here.
   */
  asItCame?(record: Item): Item | null;
  /** Nobody would miss it: an empty record, or one that only comes with the app. */
  isNothing?(record: Item): boolean;
  /** Only where deleted records stay until the server knows. */
  isDeleted?(record: Item): boolean;

  /** What the user calls it. */
  titleOf(record: Item): string;
  /** Where the user finds it, such as its account and its calendar. */
  placeOf?(record: Item): readonly string[];

  /** How it lies in the queue. */
  toPayload(record: Item): JsonObject;
  fromPayload(payload: JsonObject): Item;
  /** Fields of the payload that follow others: the days that a series leaves out go to its later part when it is cut. */
  readonly follows?: Readonly<Record<string, string>>;
  /** How it is stored, where the queue holds less of it. It must come back after a sign-out as it was. */
  toRow?(record: Item): JsonObject;
  fromRow?(row: JsonObject): Item;
  /** What a deletion tells beside ids, if anything. */
  deletionPayload?(record: Item): JsonObject;
  /** Keys of entries: what the record goes with when they are deleted. Where that is taken back, it comes back too. */
  ownersOf?(record: Item): readonly string[];
  /** Keys of entries: what it lies in, where that is more than its owners. It must find its place again after a sign-out. */
  placesOf?(record: Item): readonly string[];
  /** Where a deletion also names what goes with it: the key of those remote ids. It is sent before the record may return. */
  readonly deletedPartsKey?: string;

  categoryIdOf?(record: Item): string;
  /** The cloud without it. Null: the calendar is gone, and nobody has to hear of the change any more. */
  destinationOf?(categoryId: string): Destination | null;
  /** It belongs to something that the cloud does not know yet. */
  isWaitingForParent?(record: Item): boolean;

  /**
   * The server has `sent`. Stores the ids that it answered, and takes the unsent mark away if that very version is still
   * the stored one. What the user has changed meanwhile stays, with its mark. Both are the stored one itself where the user
   * does not want it to be sent.
   */
  acknowledge(sent: Item, answered: Item): Promise<unknown>;
  /**
   * The user gives up a change that the server of a linked account has not taken: the record is again as that has it. Null:
   * nobody knows it there.
   */
  putBack?(id: string, previous: Item | null): Promise<unknown>;

  /**
   * Before an account leaves this device: stores what is being written. Gives the ids of those records of which there is
   * more in a draft than could be stored: they are unsent, too. Fails where words would be lost.
   */
  saveDrafts?(): Promise<ReadonlySet<string>>;

  /**
   * The account leaves this device with what `goes` of all that is meant for the cloud, in one change that nobody sends.
   * What every device starts with is there again, as on a new one. Kinds are asked in the opposite order of `priority`.
   * `goes` is asked within the change: somebody may work on.
   */
  takeOff?(goes: (record: Item) => boolean): Promise<unknown>;
  /**
   * The account is back, and with it what it had not sent: these are stored as they were, in place of what has their ids,
   * and `deletedIds` go. Nobody sends that.
   */
  takeIn?(records: readonly Item[], deletedIds: ReadonlySet<string>): Promise<unknown>;
}

/** A change on its way. */
export interface OutgoingChange<Item extends object = object> {
  readonly entityType: SyncEntityType;
  readonly id: string;
  /** "create" also for what was deleted there and has come back here. */
  readonly operation: SyncOperationType;
  /** As it is stored now. Null: it is deleted, and its kind keeps nothing of it. */
  readonly record: Item | null;
  /**
   * As the server had it before the first unsent change, be it as a part of another record: what is equal need not be sent.
   * Null: not known.
   */
  readonly previous: Item | null;
  /** Empty: the server never told one. */
  readonly remoteId: string;
  /** Of events and todos; else empty. */
  readonly categoryId: string;
  /**
   * What the first request to create it said, if one has left and its answer never came. The record may be there then
   * without our knowing its id: a creation must find it instead of making a second one, a deletion must find it too.
   */
  readonly firstCreate: string | null;
  /** Of a deletion, where its kind names them: the server's ids of what goes with the record. */
  readonly deletedParts?: readonly string[] | undefined;
  /**
   * Before a request that creates it leaves: resolves when that is stored. Fails when nobody wants it any more. `sent` is the
   * record where the request says all of it: the next try is compared with that, since others may have changed it by then.
   */
  noteCreate(request: string, sent?: Item): Promise<void>;
}

/** It is not there, or nobody knows. */
export interface SendFailure {
  readonly isSent: false;
  /** A result code of the cloud or an HTTP status: it decides whether to try again, and what the user reads. */
  readonly code?: number | undefined;
  /** Found on this side or told by an outside calendar: shown as it is. */
  readonly text?: string | undefined;
  /** No request has reached the server, or it has surely not acted. */
  readonly neverLeft?: boolean | undefined;
  /** Nothing is wrong with the change: it goes, without an error, once its sender is ready again. */
  readonly isPostponed?: boolean | undefined;
}

export type SendResult<Item extends object = object> =
  /** The record as it was sent, with the ids and version tags that the server gave. Nothing else of it is stored. */
  | { readonly isSent: true; readonly record?: Item | undefined }
  /** The server had an earlier version, which now has its id. The change itself is still to be sent. */
  | { readonly isSent: false; readonly known: Item }
  | SendFailure;

interface Sender {
  /** False: what is meant for it waits, untried and without an error. */
  isReady?(): boolean;
  /** False: this version of the app cannot send it. */
  takes?(entityType: SyncEntityType): boolean;
  /** The user wants it tried now. A server that has asked to be left alone is. */
  endRest?(): void;
  /** It notes what it sends (`noteSent`), so that `previous` stays exactly what the server had. */
  readonly keepsSent?: boolean;
  /** For so many milliseconds its server is left alone. */
  readonly restLeft?: number;
}

/** Brings changes to one kind of server. `SyncQueueManager.addSender` takes it. */
export interface ChangeSender<Item extends object = object> extends Sender {
  /** One change at a time. What it throws counts as a failure that may pass. */
  send(change: OutgoingChange<Item>): Promise<SendResult<Item>>;
}

/** For a server that takes several changes of one kind with one request. */
export interface BatchSender extends Sender {
  /** Only deletions, or none. Gives the results of as many as it has sent, from the first on. */
  sendTogether(changes: readonly OutgoingChange[]): Promise<readonly SendResult[]>;
}
