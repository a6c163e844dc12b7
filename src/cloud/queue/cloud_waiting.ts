import { textForm } from '../../base/text/stored_values.ts';
import type { PulledRow } from '../cloud_kind.ts';
import type { SyncedKind } from '../synced_kind.ts';
import type { SyncQueueEntry } from './sync_queue_entry.ts';

/** A record that was changed here and at the service, with what the service has of it now. */
export interface MetVersion {
  readonly id: string;
  readonly remoteId: string;
  /** Null: it is deleted there, and goes back as a whole. */
  readonly theirs: object | null;
}

/** The changes of one kind that wait for the cloud, for whoever takes in what comes from there. */
export class CloudWaiting {
  private readonly deletions = new Map<string, SyncQueueEntry>();
  /** Client ids of records that may have arrived without our knowing their ids. */
  private readonly createdClientIds = new Set<string>();
  private readonly entries = new Map<string, SyncQueueEntry>();

  constructor(
    private readonly kind: SyncedKind,
    entries: readonly SyncQueueEntry[],
  ) {
    for (const entry of entries) {
      this.entries.set(entry.entityId, entry);
      if (entry.isDeletion && entry.remoteId) this.deletions.set(entry.remoteId, entry);
      const clientId = entry.remoteId ? null : createdClientId(entry);
      if (clientId !== null) this.createdClientIds.add(clientId);
    }
  }

  /** The waiting deletion of a record, by its id at the service. */
  deletionOf(remoteId: string): SyncQueueEntry | null {
    return this.deletions.get(remoteId) ?? null;
  }

  /** The service's ids of the records that are to be deleted there. */
  get deletedRemoteIds(): Iterable<string> {
    return this.deletions.keys();
  }

  /** Whether a row may be what this device has created: only the answer to that tells. */
  isEcho({ clientId }: PulledRow): boolean {
    if (this.createdClientIds.size === 0) return false;
    return clientId === '' || clientId === '0' || this.createdClientIds.has(clientId);
  }

  /**
   * Whether a record may be at the service under an id that nobody here knows. Until the answer tells it, no other row
   * is taken for the record.
   */
  isBeingCreated(id: string): boolean {
    const entry = this.entries.get(id);
    return entry?.remoteId === '' && entry.firstCreate !== null;
  }

  /** The record as the service had it before the first unsent change. Null: not known. */
  previousOf(id: string): object | null {
    return previousOf(this.kind, this.entries.get(id));
  }
}

function createdClientId({ firstCreate }: SyncQueueEntry): string | null {
  try {
    return firstCreate ? textForm(JSON.parse(firstCreate).client_id) : null;
  } catch {
    return null;
  }
}

/**
 * The record as its server had it before the first unsent change. Null: not known, or it cannot be read, which must not
 * hold the change up.
 */
export function previousOf(kind: SyncedKind, entry: SyncQueueEntry | undefined): object | null {
  try {
    return entry?.previous ? kind.fromPayload(JSON.parse(entry.previous)) : null;
  } catch {
    return null;
  }
}
