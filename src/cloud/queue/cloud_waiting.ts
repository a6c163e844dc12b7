import { textForm } from '../../base/text/stored_values.ts';
import type { PulledRow } from '../cloud_kind.ts';
import type { SyncedKind } from '../synced_kind.ts';
import type { SyncQueueEntry } from './sync_queue_entry.ts';

/** A record that was changed here too: what the service has of it now. */
export interface MetVersion {
  readonly id: string;
  readonly remoteId: string;
  /** Null: it is deleted there, and goes back as a whole. */
  readonly theirs: object | null;
}

/** What waits for the cloud of one kind, for whoever takes in what comes from there. */
export class CloudWaiting {
  private readonly deletions = new Map<string, SyncQueueEntry>();
  /** Of records that may have arrived without our knowing their ids. */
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

  /** What tells the service that it was deleted here. */
  deletionOf(remoteId: string): SyncQueueEntry | null {
    return this.deletions.get(remoteId) ?? null;
  }

  /** Of what is to be deleted there. */
  get deletedRemoteIds(): Iterable<string> {
    return this.deletions.keys();
  }

  /** It may be what this device has created: only the answer to that tells. */
  isEcho({ clientId }: PulledRow): boolean {
    if (this.createdClientIds.size === 0) return false;
    return clientId === '' || clientId === '0' || this.createdClientIds.has(clientId);
  }

  /** It may be there under an id of its own: until the answer tells, no other row is taken for it. */
  isBeingCreated(id: string): boolean {
    const entry = this.entries.get(id);
    return entry?.remoteId === '' && entry.firstCreate !== null;
  }

  /** As the service had it before the first unsent change. Null: not known. */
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

/** What cannot be read is not known: that must not hold the change up. */
export function previousOf(kind: SyncedKind, entry: SyncQueueEntry | undefined): object | null {
  try {
    return entry?.previous ? kind.fromPayload(JSON.parse(entry.previous)) : null;
  } catch {
    return null;
  }
}
