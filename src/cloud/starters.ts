import type { KeptRecords } from './synced_kind.ts';

interface LeavingRecords<Item> {
  readonly kept: KeptRecords;
  /** As a new device has them. */
  readonly starters: readonly Item[];
  /** What names it on all devices. */
  nameOf(record: Item): string;
  /** Something that stays belongs to it. */
  isUsed(record: Item): boolean;
  /** As no server has it, and without what the account has made of a starter. */
  asNew(record: Item): Item;
}

/**
 * What is left when an account leaves this device: what no server has, what that belongs to, and what every device starts
 * with. Others name starters without asking whether they are here.
 */
export function withoutAccount<Item extends { readonly id: string; readonly remoteId: string }>(
  stored: readonly Item[],
  { kept, starters, nameOf, isUsed, asNew }: LeavingRecords<Item>,
): readonly Item[] {
  const left = stored.flatMap(record => {
    if (record.remoteId.trim() === '' || kept.has(record.id)) return record;
    if (!isUsed(record)) return [];
    return kept.forSameAccount ? record : asNew(record);
  });
  const first = starters.flatMap(starter => {
    const present = left.find(record => nameOf(record) === nameOf(starter));
    // Its deletion may still have to be sent.
    return present ?? (kept.has(starter.id) ? [] : starter);
  });
  return [...first, ...left.filter(record => !first.includes(record))];
}
