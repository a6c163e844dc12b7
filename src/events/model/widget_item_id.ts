import { textHash } from '../../base/text/text_hash.ts';

/** The number by which widgets know an item: its id where that is one, else one that the id gives. */
export function widgetSnapshotItemId(id: string): number {
  const number = Number(id);
  return /^\d+$/.test(id) && Number.isSafeInteger(number) ? number : textHash(id) % 2 ** 30;
}
