import { ValueNotifier } from '../../../base/change/change_notifier.ts';
import type { ViewEntry } from '../../../events/range/view_entry.ts';
import { ItemHands } from '../../../month_grid/by_hand/item_hands.ts';
import type { TilePlace } from '../timed_tiles.ts';

/** What a mouse or a finger is doing in a grid of hours. */
export class GridHands extends ItemHands {
  /** The item as it would be: one that is drawn, stretched or dragged. */
  readonly preview = new ValueNotifier<TilePreview | null>(null);
  /** Whether the last press only deselected an item. It then creates nothing. */
  hasLetGo = false;
}

export interface TilePreview {
  readonly entry: ViewEntry;
  /** The place of the item beside others, which it keeps while it is stretched. */
  readonly lanes?: Pick<TilePlace, 'lane' | 'laneSpan' | 'laneCount'> | undefined;
}
