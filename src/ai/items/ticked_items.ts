import type { TickedItems } from './item_cards.ts';

interface Identified {
  readonly id: string;
}

interface TickedList<Item extends Identified = Identified> extends TickedItems {
  /** The items that can be ticked. */
  readonly items: readonly Item[];
}

export function isTicked({ untickedIds = [] }: TickedItems, id: string): boolean {
  return !untickedIds.includes(id);
}

export function tickedItems<Item extends Identified>(list: TickedList<Item>): readonly Item[] {
  return list.items.filter(({ id }) => isTicked(list, id));
}

export function withTick(list: TickedItems, id: string): TickedItems {
  const { untickedIds = [] } = list;
  return {
    untickedIds: isTicked(list, id) ? [...untickedIds, id] : untickedIds.filter(other => other !== id),
  };
}

/** Ticks all items, or none when all are ticked. */
export function withAllTicked(list: TickedList): TickedItems {
  const areAll = tickedItems(list).length === list.items.length;
  return { untickedIds: areAll ? list.items.map(({ id }) => id) : [] };
}
