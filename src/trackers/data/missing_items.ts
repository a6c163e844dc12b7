import { RecordCategory } from './record_category.ts';

// Items that the cloud does not have, though nobody here has made them anew. They have no `remoteId`, but a `syncedAt`.

/** An item whose records have come without it. It may be locked: until that is known, they do not lie open. */
export function awaitedItem(name: string): RecordCategory {
  return new RecordCategory({ name, isLock: true, syncedAt: 1 });
}

export function isAwaited({ remoteId, syncedAt, updatedAt }: RecordCategory): boolean {
  return remoteId === '' && syncedAt > 0 && updatedAt === 0;
}

/** An item that was deleted elsewhere. Records that were made meanwhile may still need it. */
export function leftItem(item: RecordCategory): RecordCategory {
  const updatedAt = Math.max(1, item.updatedAt);
  return item.copyWith({ remoteId: '', updatedAt, syncedAt: Math.max(updatedAt, item.syncedAt) });
}

export function isLeft({ remoteId, syncedAt, updatedAt }: RecordCategory): boolean {
  return remoteId === '' && updatedAt > 0 && syncedAt >= updatedAt;
}

/** Whether the cloud does not have the item as it is. That also goes for one from a version that noted no times. */
export function isUnsentItem({ remoteId, syncedAt, updatedAt }: RecordCategory): boolean {
  return syncedAt < updatedAt || (remoteId === '' && syncedAt === 0);
}
