import { inTurns } from '../base/async/in_turns.ts';
import type { DateTime } from '../base/time/date_time.ts';
import { type DaySpan, otherDays } from './day_changes.ts';
import type { ItemStorage } from './item_database.ts';
import type { ItemChange } from './item_edit.ts';
import { StoredRecords } from './stored_records.ts';

/**
 * Records in memory, found by their own id or by the one that the other side gave them. Blanks around the latter do not
 * count.
 */
export abstract class ItemIndex<
  Item extends { readonly id: string; readonly remoteId: string },
> extends StoredRecords {
  private readonly itemsById = new Map<string, Item>();
  private readonly idByRemoteId = new Map<string, string>();
  private list: readonly Item[] | null = null;
  /** Days whose items were read ahead of the others. */
  private daysAhead: DaySpan[] = [];

  protected readonly stored = (id: string) => this.itemsById.get(id);

  /** All items in the order in which they are stored. */
  protected get items(): readonly Item[] {
    this.list ??= [...this.itemsById.values()];
    return this.list;
  }

  get itemCount(): number {
    return this.itemsById.size;
  }

  /** The record with exactly this id; subclasses also find days of a series. */
  findStored(id: string): Item | null {
    return this.stored(id) ?? null;
  }

  findByRemoteId(remoteId: string): Item | null {
    return this.stored(this.idByRemoteId.get(remoteId.trim()) ?? '') ?? null;
  }

  /** Reads the items of some days before all are loaded. Gives the days that now show more. */
  protected async readDays(
    storage: Pick<ItemStorage<Item>, 'loadDays'>,
    firstDay: DateTime,
    lastDay: DateTime,
  ): Promise<readonly DaySpan[]> {
    const items = await storage.loadDays(firstDay, lastDay);
    if (!items) return [];
    for (const item of items) this.updateIndex(item.id, item);
    const days = { first: firstDay.epochDay, last: lastDay.epochDay };
    this.daysAhead.push(days);
    return items.length > 0 ? [days] : [];
  }

  /**
   * Reads all items in portions, between which the window draws and answers. Gives the days that may show something
   * else than before.
   */
  protected async readAll(storage: Pick<ItemStorage<Item>, 'load'>): Promise<readonly DaySpan[]> {
    const items = await storage.load();
    const gone = new Set(this.itemsById.keys());
    await inTurns(items, item => {
      // An item that was read ahead moves to its place among the others.
      if (gone.delete(item.id)) this.updateIndex(item.id, null);
      this.updateIndex(item.id, item);
    });
    for (const id of gone) this.updateIndex(id, null);
    const days = otherDays(this.daysAhead);
    this.daysAhead = [];
    return days;
  }

  /** Brings the items in memory up to what was stored. */
  protected updateItems(changes: readonly ItemChange<Item>[]): void {
    for (const { id, after } of changes) this.updateIndex(id, after);
  }

  protected updateIndex(id: string, item: Item | null): void {
    const previous = this.itemsById.get(id);
    if (previous && previous.remoteId !== item?.remoteId) this.removeRemoteId(previous);
    this.list = null;
    if (!item) {
      this.itemsById.delete(id);
      return;
    }
    this.itemsById.set(id, item);
    const remoteId = item.remoteId.trim();
    if (remoteId) this.idByRemoteId.set(remoteId, id);
  }

  private removeRemoteId({ id, remoteId }: Item): void {
    const key = remoteId.trim();
    if (this.idByRemoteId.get(key) === id) this.idByRemoteId.delete(key);
  }
}
