import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import { ItemHands } from './item_hands.ts';

export interface StretchedItem {
  /** The item as it would be. */
  readonly entry: ViewEntry;
  /** How far its bars lie below the upper edge of their row of days, in pixels. */
  readonly top: number;
}

/** What a mouse or a finger is doing in a list of months. All pages of the list show it. */
export class MonthHands extends ItemHands {
  /** The days that are being drawn, as the item that they will become. */
  readonly drawn = new ValueNotifier<ViewEntry | null>(null);
  /** The item of which an end is being moved. */
  readonly stretched = new ValueNotifier<StretchedItem | null>(null);
}
