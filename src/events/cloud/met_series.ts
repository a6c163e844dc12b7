import { familyOf } from '../series/series_family.ts';
import type { SeriesItem } from '../series/series_item.ts';
import { changedNames, type ItemVersions } from './merge_item.ts';

/** Series that both sides have changed, until a pull ends: what has left them may come with any of its rows. */
export class MetSeries<Item extends SeriesItem<Item>> {
  /** Ids of items that others have made. */
  readonly newIds = new Set<string>();
  /** Ids of days that were changed alone, and belong to the right series by now. */
  readonly linkedIds = new Set<string>();
  private readonly versionsById = new Map<string, ItemVersions<Item>>();
  /** Which side has deleted a series, by the id of the series. */
  private readonly deletedBy = new Map<string, 'mine' | 'theirs'>();
  /** Families of which something has come since the last `take`. */
  private readonly families = new Set<string>();
  /** What was merged before all had come, and what has become of it. */
  private readonly merged = new Map<string, { readonly before: Item; readonly after: Item }>();

  add(versions: ItemVersions<Item>): void {
    const { previous, theirs } = versions;
    // What was merged before it was fetched comes once more, and says nothing new.
    if (changedNames(previous, theirs).length > 0) this.versionsById.set(previous.id, versions);
    this.families.add(familyOf(previous.id));
  }

  /**
   * Notes that one side has deleted a series, perhaps once all of its days had gone to others: what was done to these
   * still counts.
   */
  addDeleted(side: 'mine' | 'theirs', other: Item, previous: Item): void {
    const { start, recurrence } = previous;
    if (!start || !recurrence) return;
    const ended = previous.copyWith({ recurrence: recurrence.copyWith({ until: start.date, count: null }) });
    this.deletedBy.set(previous.id, side);
    this.versionsById.set(previous.id, { mine: other, theirs: other, previous, [side]: ended });
    this.families.add(familyOf(previous.id));
  }

  sideWithout({ previous }: ItemVersions<Item>): 'mine' | 'theirs' | null {
    return this.deletedBy.get(previous.id) ?? null;
  }

  addNew(id: string): void {
    this.newIds.add(id);
    this.families.add(familyOf(id));
  }

  /** Which side has made an item that neither has in its series. Null when both know it. */
  sideOf({ id, remoteId }: Item, { isTurned }: ItemVersions<Item>): 'mine' | 'theirs' | null {
    if (isTurned) return this.newIds.has(id) ? 'mine' : 'theirs';
    if (remoteId === '') return 'mine';
    return this.newIds.has(id) ? 'theirs' : null;
  }

  /** The series of which something has come since this was asked last. */
  take(): readonly ItemVersions<Item>[] {
    const met = [...this.versionsById].filter(([id]) => this.families.has(familyOf(id)));
    this.families.clear();
    return met.map(([, versions]) => versions);
  }

  /** The series as both sides have known them. */
  get previous(): readonly Item[] {
    return [...this.versionsById.values()].map(({ previous }) => previous);
  }

  noteMerged(stored: readonly Item[], written: readonly Item[]): void {
    for (const after of written) {
      const before = stored.find(({ id }) => id === after.id);
      if (before) this.merged.set(after.id, { before: this.asMet(before), after });
    }
  }

  /** The stored item without an earlier merge: each row that comes later belongs to that as well, so it begins anew. */
  asMet(stored: Item): Item {
    const known = this.merged.get(stored.id);
    return known && changedNames(known.after, stored).length === 0 ? known.before : stored;
  }

  clear(): void {
    const { newIds, linkedIds, versionsById, families, deletedBy, merged } = this;
    for (const known of [newIds, linkedIds, versionsById, families, deletedBy, merged]) known.clear();
  }
}
