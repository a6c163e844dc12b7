import type { RecordChange } from '../app_state/effects.ts';
import type { SyncEntityType } from '../app_state/enumerations.ts';
import type { Statement } from '../platform/sqlite.ts';

/** What becomes of one record. `before` is null for a new record, `after` for a deleted one. */
export interface ItemChange<Item> {
  readonly id: string;
  readonly before: Item | null;
  readonly after: Item | null;
  readonly sync: boolean;
}

/** Collects changes that belong together, on top of what is stored. */
export abstract class ItemEdit<Item> {
  /** Further SQL, run in the transaction that stores the changes. */
  readonly statements: Statement[] = [];
  private readonly changesById = new Map<string, ItemChange<Item>>();

  constructor(private readonly stored: (id: string) => Item | undefined) {}

  get changes(): readonly ItemChange<Item>[] {
    return [...this.changesById.values()];
  }

  get isEmpty(): boolean {
    return this.changesById.size === 0;
  }

  /** Whether the record exists, with the changes made so far. */
  has({ id }: RecordChange): boolean {
    return this.current(id) !== undefined;
  }

  /** Whether a person has edited the record since this change, here or on another device. */
  isEditedSince({ id, after }: ItemChange<Item>): boolean {
    const item = this.current(id);
    return item !== undefined && editTimeOf(item) !== editTimeOf(after);
  }

  /** Stores what a server has answered about a record. The change is not sent anywhere. */
  acknowledge(id: string, change: (item: Item) => Item): void {
    const item = this.current(id);
    if (item) this.note(id, change(item), false);
  }

  /** The item with the changes made so far. */
  protected readonly current = (id: string): Item | undefined => {
    const change = this.changesById.get(id);
    return change ? (change.after ?? undefined) : this.stored(id);
  };

  protected note(id: string, after: Item | null, sync: boolean): void {
    const noted = this.changesById.get(id);
    const before = noted ? noted.before : (this.stored(id) ?? null);
    if (before || after) this.changesById.set(id, { id, before, after, sync: sync || noted?.sync === true });
    else this.changesById.delete(id);
  }
}

function editTimeOf(item: unknown): string {
  return JSON.stringify(Object(item).updatedAt);
}

/** An edit for records that need no care of their own. */
export class PlainEdit<Item> extends ItemEdit<Item> {
  /** Stores the item, or deletes it when it is null. With `sync` off the change is not sent anywhere. */
  put(id: string, item: Item | null, { sync = true }: { readonly sync?: boolean | undefined } = {}): void {
    this.note(id, item, sync);
  }
}

export function savedItems<Item>(changes: readonly ItemChange<Item>[]): readonly Item[] {
  return changes.flatMap(({ after }) => after ?? []);
}

/** The items after these changes. Changed ones come last. */
export function withChanges<Item>(
  items: readonly Item[],
  changes: readonly ItemChange<Item>[],
): readonly Item[] {
  const replaced = new Set(changes.map(({ before }) => before));
  return [...items.filter(item => !replaced.has(item)), ...savedItems(changes)];
}

export function deletedIds(changes: readonly ItemChange<unknown>[]): readonly string[] {
  return changes.filter(({ after }) => !after).map(({ id }) => id);
}

/**
 * The changes that the cloud and outside calendars have to hear of: those made by the user, not those that came from
 * there.
 */
export function changesToTell<Item extends object>(
  kind: SyncEntityType,
  changes: readonly ItemChange<Item>[],
  /** Whether the other side may have the record already. */
  isKnown: (change: ItemChange<Item>) => boolean = ({ before }) => before !== null,
): readonly RecordChange[] {
  return changes.flatMap((change): RecordChange[] => {
    const { id, before, after, sync } = change;
    const record = after ?? before;
    if (!sync || !record) return [];
    const operation = !after ? 'delete' : isKnown(change) ? 'update' : 'create';
    return [{ kind, operation, id, record, previous: before }];
  });
}
