import type { CalendarItem } from '../model/calendar_item.ts';
import { familyOf } from '../series/series_family.ts';
import type { ItemVersions } from './merge_item.ts';

/** Series that both sides have changed, until a pull ends: what has left them may come with any of its rows. */
export class MetSeries<Item extends CalendarItem> {
  /** What others have made. */
  readonly newIds = new Set<string>();
  /** Days that were changed alone, and belong to the right series by now. */
  readonly linkedIds = new Set<string>();
  private readonly versionsById = new Map<string, ItemVersions<Item>>();
  /** Of which something has come. */
  private readonly families = new Set<string>();

  add(versions: ItemVersions<Item>): void {
    const { id } = versions.previous;
    this.versionsById.set(id, versions);
    this.families.add(familyOf(id));
  }

  addNew(id: string): void {
    this.newIds.add(id);
    this.families.add(familyOf(id));
  }

  /** Those of which something has come since this was asked last. */
  take(): readonly ItemVersions<Item>[] {
    const met = [...this.versionsById].filter(([id]) => this.families.has(familyOf(id)));
    this.families.clear();
    return met.map(([, versions]) => versions);
  }

  clear(): void {
    for (const known of [this.newIds, this.linkedIds, this.versionsById, this.families]) known.clear();
  }
}
