import { previousOf } from '../queue/cloud_waiting.ts';
import { destinationOf } from '../queue/queue_loop.ts';
import type { SyncQueueEntry } from '../queue/sync_queue_entry.ts';
import type { SyncQueueManager } from '../queue/sync_queue_manager.ts';

type Queue = Pick<SyncQueueManager, 'kindOf' | 'takeBack'>;

/** Tells what the changes are about that wait for a server, whichever it is. */
export class WaitingChanges {
  constructor(private readonly queue: Queue) {}

  /** The record as it is now, or as its server still has it. */
  recordOf(entry: SyncQueueEntry): { readonly title: string; readonly place: readonly string[] } {
    const kind = this.queue.kindOf(entry.entityType);
    const present = entry.isDeletion ? null : kind?.find(entry.entityId);
    const record = present ?? (kind && previousOf(kind, entry));
    if (!kind || !record) return { title: '', place: [] };
    return { title: kind.titleOf(record), place: (present && kind.placeOf?.(record)) ?? [] };
  }

  /** Whether the change is meant for the server of a linked account. */
  isOutside({ entityType, categoryId }: SyncQueueEntry): boolean {
    const kind = this.queue.kindOf(entityType);
    return kind !== null && destinationOf(kind, categoryId) !== 'cloud';
  }

  /** Gives up a change that is meant for a linked account: the record is again what the server has. */
  async giveUpOutside(entry: SyncQueueEntry): Promise<void> {
    const kind = this.queue.kindOf(entry.entityType);
    // A record that was made here has nothing there to go back to.
    const previous = kind && entry.operationType !== 'create' ? previousOf(kind, entry) : null;
    if (kind && (await this.queue.takeBack(entry))) await kind.putBack?.(entry.entityId, previous);
  }
}
