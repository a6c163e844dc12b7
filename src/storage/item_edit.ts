/** Null before the record was stored and after it is deleted. */
export interface ItemChange<Item> {
  readonly id: string;
  readonly before: Item | null;
  readonly after: Item | null;
  readonly sync: boolean;
}

/** Collects changes that belong together, on top of what is stored. */
export abstract class ItemEdit<Item> {
  private readonly changesById = new Map<string, ItemChange<Item>>();

  constructor(private readonly stored: (id: string) => Item | undefined) {}

  get changes(): readonly ItemChange<Item>[] {
    return [...this.changesById.values()];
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
