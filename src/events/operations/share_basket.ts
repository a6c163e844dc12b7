import { ChangeNotifier } from '../../base/change/change_notifier.ts';
import { compareTexts } from '../../base/text/compare_texts.ts';
import type { AgendaItem } from '../range/item_source.ts';

/** What the user has picked to share, until it is shared or called off. Pages come and go meanwhile. */
export class ShareBasket extends ChangeNotifier {
  /** The items by their ids, which also name the day of a series. */
  private entries: ReadonlyMap<string, AgendaItem> = new Map();

  get count(): number {
    return this.entries.size;
  }

  get items(): readonly AgendaItem[] {
    return [...this.entries.values()].sort(compareShared);
  }

  contains({ id }: Pick<AgendaItem, 'id'>): boolean {
    return this.entries.has(id);
  }

  add(item: AgendaItem): void {
    this.hold([...this.entries.values(), item]);
  }

  remove({ id }: Pick<AgendaItem, 'id'>): void {
    this.hold([...this.entries.values()].filter(item => item.id !== id));
  }

  /** Brings the items up to date. `find` gives an item as it is by now, or null when it is gone. */
  refresh(find: (item: AgendaItem) => AgendaItem | null): void {
    this.hold([...this.entries.values()].flatMap(item => find(item) ?? []));
  }

  clear(): void {
    this.hold([]);
  }

  private hold(items: readonly AgendaItem[]): void {
    this.entries = new Map(items.map(item => [item.id, item]));
    this.notify();
  }
}

export function compareShared(a: AgendaItem, b: AgendaItem): number {
  const [start, other] = [a.deviceStart(), b.deviceStart()];
  return (start && other && start.compareTo(other)) || compareTexts(a.title, b.title);
}
