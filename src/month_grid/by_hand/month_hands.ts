import { ValueNotifier } from '../../base/change/change_notifier.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';

export interface StretchedItem {
  /** As it would be. */
  readonly entry: ViewEntry;
  /** Of its bars within a row of days, in pixels. */
  readonly top: number;
}

/** What a mouse or a finger is doing in a list of months. All pages of the list show it. */
export class MonthHands {
  /** The list stays where it is meanwhile, unless something is held at its edge. */
  readonly isBusy = new ValueNotifier(false);
  /** The days that are being drawn, as the item that they will become. */
  readonly drawn = new ValueNotifier<ViewEntry | null>(null);
  /** The item of which an end is being moved. */
  readonly stretched = new ValueNotifier<StretchedItem | null>(null);
  /** A finger has rested on it. Until the next press its ends can be taken hold of. */
  readonly selectedItemId = new ValueNotifier<string | null>(null);
  /** Under the mouse, which needs no such rest. */
  readonly hoveredItemId = new ValueNotifier<string | null>(null);
}
