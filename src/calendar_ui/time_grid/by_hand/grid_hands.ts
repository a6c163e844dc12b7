import { ValueNotifier } from '../../../base/change/change_notifier.ts';
import type { ViewEntry } from '../../../events/range/view_entry.ts';
import type { TilePlace } from '../timed_tiles.ts';

/** What a mouse or a finger is doing in a grid of hours. */
export class GridHands {
  /** The days and hours stay where they are meanwhile, unless something is held at an edge. */
  readonly isBusy = new ValueNotifier(false);
  /** The item as it would be: one that is drawn, stretched or dragged. */
  readonly preview = new ValueNotifier<HandPreview | null>(null);
  /** A finger has rested on it. Until the next press its ends can be taken hold of. */
  readonly selectedItemId = new ValueNotifier<string | null>(null);
  /** Under the mouse, which needs no such rest. */
  readonly hoveredItemId = new ValueNotifier<string | null>(null);
}

export interface HandPreview {
  readonly entry: ViewEntry;
  /** Where the item lies beside others it stays there. */
  readonly lanes?: Pick<TilePlace, 'lane' | 'laneSpan' | 'laneCount'> | undefined;
}
