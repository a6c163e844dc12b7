import type { RecordChange } from '../app_state/effects.ts';
import type { SyncEntityType } from '../app_state/enumerations.ts';
import type { Statement } from '../platform/sqlite.ts';

/** Null before the record was stored and after it is deleted. */
export interface ItemChange<Item> {
  readonly id: string;
  readonly before: Item | null;
  readonly after: Item | null;
  readonly sync: boolean;
}

/** Collects changes that belong together, on top of what is stored. */
export abstract class ItemEdit<Item> {
  /** Run with the changes, or not at all. */
  readonly statements: Statement[] = [];
  private readonly changesById = new Map<string, ItemChange<Item>>();

  constructor(private readonly stored: (id: string) => Item | undefined) {}

  get changes(): readonly ItemChange<Item>[] {
    return [...this.changesById.values()];
  }

  get isEmpty(): boolean {
    return this.changesById.size === 0;
  }

  /** Whether there is such a record now. */
  has({ id }: RecordChange): boolean {
    return this.current(id) !== undefined;
  }

  /** By a person, here or on another device. */
  isEditedSince({ id, after }: ItemChange<Item>): boolean {
    const item = this.current(id);
    return item !== undefined && editTimeOf(item) !== editTimeOf(after);
  }

  /** What a server has answered to a version of it. Nobody else has to hear of that. */
  acknowledge(id: string, change: (item: Item) => Item): void {
    const item = this.current(id);
    if (item) this.note(id, change(item), false);
  }

  /** With the changes made so far. */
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

/** For records that need no care of their own. */
export class PlainEdit<Item> extends ItemEdit<Item> {
  /** Null deletes it. With `sync` off nobody else hears of it. */
  put(id: string, item: Item | null, { sync = true }: { readonly sync?: boolean | undefined } = {}): void {
    this.note(id, item, sync);
  }
}

export function savedItems<Item>(changes: readonly ItemChange<Item>[]): readonly Item[] {
  return changes.flatMap(({ after }) => after ?? []);
}

/** The items as they are then. Those that were changed come last. */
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

/** What the cloud and outside calendars have to hear of: the changes of the user's, not those that came from there. */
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
