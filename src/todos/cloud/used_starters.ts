import type { Changes } from '../../base/record/record_fields.ts';
import type { SyncQueueManager } from '../../cloud/queue/sync_queue_manager.ts';
import type { PlainEdit } from '../../storage/item_edit.ts';
import type { TodoLabel } from '../store/todo_label.ts';

interface StarterStore<Label> {
  readonly entityType: 'todoList' | 'todoTag';
  /** The lists or tags with which a new device begins. */
  readonly starters: readonly Label[];
  find(id: string): Label | null;
  keyOf(label: Label): string;
  change(work: (edit: PlainEdit<Label>) => void): Promise<void>;
}

interface Copied<Label> {
  copyWith(changes: Changes<Pick<TodoLabel, 'isSystem' | 'syncStatus'>>): Label;
}

/**
 * Sends the deletion of starters once more: a service that was put back may have lost it, and other devices begin with
 * them.
 */
export function tellOfDeletedStarters<Label extends TodoLabel>(
  { entityType, starters }: Pick<StarterStore<Label>, 'entityType' | 'starters'>,
  queue: Pick<SyncQueueManager, 'queue'>,
  present: readonly Label[],
): Promise<void> {
  const ids = new Set(present.flatMap(label => [label.id, label.cloudIdOrId()]));
  const deleted = starters.filter(({ id }) => !ids.has(id));
  return queue.queue(
    deleted.map(starter => ({
      ...{ kind: entityType, operation: 'delete', id: starter.id },
      ...{ record: starter, previous: starter },
    })),
  );
}

/**
 * Sends starters that todos name, since the cloud has never heard of them. Also those that were deleted on this device
 * before anybody could see that they are in use.
 */
export async function tellOfUsedStarters<Label extends TodoLabel & Copied<Label>>(
  { entityType, starters, find, keyOf, change }: StarterStore<Label>,
  queue: Pick<SyncQueueManager, 'waitingDeletion'>,
  namedIds: ReadonlySet<string>,
): Promise<void> {
  const used = starters.flatMap(starter => {
    if (!namedIds.has(starter.id)) return [];
    const present = find(starter.id);
    if (present) return present.isSystem ? present : [];
    const deletion = queue.waitingDeletion(entityType, starter.id);
    return deletion?.remoteId === '' && deletion.firstCreate === null ? starter : [];
  });
  if (used.length === 0) return;
  await change(edit => {
    for (const label of used) {
      edit.put(keyOf(label), label.copyWith({ isSystem: false, syncStatus: 'pending' }));
    }
  });
}
