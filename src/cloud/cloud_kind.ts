import type { SyncEntityType } from '../app_state/enumerations.ts';
import type { JsonObject } from '../base/text/json_object.ts';

/** What is sent for one record. */
export interface PushItem {
  /** Names the record at the service, where the device has not been told an id yet. */
  readonly clientId: string;
  /** Null when there is nothing to say, as for most deletions. */
  readonly data: JsonObject | null;
  readonly userData?: string;
  /** The names of the changed fields, for kinds of which the service takes only these. */
  readonly changedFields?: readonly string[];
  /** For a deletion: the ids of what was in the record. Anything else in it stays, since nobody has seen it go. */
  readonly deletedParts?: readonly string[] | undefined;
}

/** What the service has of one record. */
export interface PulledRow {
  /** The service's own id, more than 0. */
  readonly id: string;
  readonly clientId: string;
  readonly userData: string;
  /** The content as JSON: an object, as a rule. Null for nothing and, with a deletion, for what cannot be read. */
  readonly data: unknown;
  readonly isDeleted: boolean;
  /** When the service has stored the row, in seconds; 0 when it has not told. */
  readonly updateTime: number;
}

/** A record that was changed both here and elsewhere. */
export interface Versions<Item extends object = object> {
  readonly mine: Item;
  /** Null: it was deleted there. */
  readonly theirs: Item | null;
  /** What both began with. Null: not known. */
  readonly previous: Item | null;
  /** The other way round: `mine` is what others have sent since, and `theirs` what is here. */
  readonly isTurned?: boolean | undefined;
}

/** Changes of a store that come from the cloud: nobody sends them back, and they are no doing of the user's. */
export interface PulledEdit<Item extends object = object> {
  /**
   * The record that the row speaks of, with the changes made so far: by the service's id, else one without such an id
   * that `clientId` names.
   */
  find(row: PulledRow): Item | null;
  /**
   * Stores the record in place of `present`, else as a new one. Its marks follow from `isUnsent`: whether it holds
   * changes of the user's that are still to be sent.
   */
  put(record: Item, present: Item | null, isUnsent: boolean): void;
  /**
   * Deletes the record of a row. `present` is null when this device does not have it; there may still be something that
   * belonged to it.
   */
  remove(row: PulledRow, present: Item | null): void;
}

/** Thrown for a row that waits for another pull, as where somebody writes in the record. The user need not hear of it. */
export class NotYetError extends Error {
  override readonly name = 'NotYetError';
}

/** What a finished pull has brought. */
export interface PullResult {
  /** Kinds of which something has come. */
  readonly changed: ReadonlySet<SyncEntityType>;
  /** Kinds of which the whole list has come: what is not here does not exist. */
  readonly whole: ReadonlySet<SyncEntityType>;
  /** Kinds of which something is still to come. */
  readonly incomplete: ReadonlySet<SyncEntityType>;
  /** Kinds of which the service had lost something, while all that it had known is here. */
  readonly broughtBack: ReadonlySet<SyncEntityType>;
}

/**
 * How one kind of record goes to the cloud and comes back. It is said in a file beside the store, whose `start.ts` hands it
 * to `cloudEngine.addKind`. What is found, queued and acknowledged stands in its `SyncedKind`.
 */
export interface CloudKind<Item extends object = object> {
  readonly entityType: SyncEntityType;
  /** What the user calls it: "待办". */
  readonly label: string;
  /** The kinds that these records belong to, and which therefore come first. */
  readonly after?: readonly SyncEntityType[];
  /** Fields of its payload that are one thing, such as a number and its unit: all of them come from one device. */
  readonly together?: readonly (readonly string[])[];
  /**
   * Fields of its payload that also follow from what was done to other records, such as places in an order. Whoever has
   * changed nothing else has not edited the record: it does not come back for that after its deletion.
   */
  readonly byProducts?: readonly string[];

  /**
   * What is sent for a record; the same record gives the same text. `previous` is what the service has; null for a new
   * record or when not known.
   */
  toPushItem(record: Item, previous: Item | null): PushItem;
  /** What is sent for a deletion. Without this, it is the id alone. */
  toDeletion?(id: string, previous: Item | null, parts?: readonly string[]): PushItem;
  /**
   * Makes a deletion complete on this device before it is sent. `previous` as for `toDeletion`. Where this fails, the
   * deletion waits.
   */
  beforeDeletion?(previous: Item): Promise<unknown>;
  withRemoteId(record: Item, remoteId: string): Item;
  /** The record with the marks of what was changed here since `previous`, where `put` does not set them. */
  asChanged?(record: Item, previous: Item | null): Item;
  /** The record with what an answer says of it beside its id. Where this fails, the change stays unsent. */
  withAnswer?(record: Item, answer: JsonObject): Item;

  /**
   * The record that a row brings. What only this device knows of it comes from `present`. What it throws is shown to the
   * user; the row is kept and tried again with the next pull.
   */
  fromRow(row: PulledRow, present: Item | null): Item;
  /** Runs the work on what is stored at that moment, as one change: all of it is stored or nothing. */
  change(work: (edit: PulledEdit<Item>) => void): Promise<unknown>;
  /**
   * What becomes of a record that was changed here and elsewhere; null deletes it. Without this each field that was
   * changed here stays, the others are taken over, and what was deleted elsewhere comes back. What has no place in it may
   * become a record of its own.
   */
  merge?(versions: Versions<Item>, edit: PulledEdit<Item>): Item | null;
  /** Whether what others have changed since `previous` brings back what was deleted here. Without this it stays deleted. */
  outlives?(theirs: Item, previous: Item): boolean;

  /**
   * Whether something here names a record of this kind that is missing. Then the next pull asks for all, once a day at
   * most.
   */
  lacksSome?(): boolean;
  /** Called after each pull, for relations whose other end was not there yet. */
  afterPull?(result: PullResult): Promise<unknown>;
  /** Takes what the service says of the whole kind, in its answers to pulls and pushes. */
  noteAnswer?(answer: JsonObject): void;
}
