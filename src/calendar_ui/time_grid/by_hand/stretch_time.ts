import type { Cancel } from '../../../base/time/clock.ts';
import type { DateTime } from '../../../base/time/date_time.ts';
import type { ViewEntry } from '../../../events/range/view_entry.ts';
import type { Gesture } from '../../../ui_common/drag/pointer_press.ts';
import type { Point } from '../../../ui_common/menus/menu_place.ts';
import type { GridHands, TilePreview } from './grid_hands.ts';
import { stretchedTimes } from './times_by_hand.ts';

interface Stretch extends TilePreview {
  /** The day of the piece that was taken hold of, as `epochDay`. */
  readonly day: number;
  readonly edge: 'start' | 'end';
  /** The time of the moved end while the pointer is at this point. */
  readonly minuteAt: (point: Point) => number;
  /** Makes the item fade as it is stored, beside the one that is being stretched. The result undoes it. */
  readonly fade: () => Cancel;
  readonly onStretched: (
    item: ViewEntry,
    times: { readonly start: DateTime; readonly end: DateTime },
  ) => Promise<unknown>;
}

/** Moves one end of an item by quarters of an hour. */
export function stretchTime(hands: GridHands, stretch: Stretch): Gesture {
  const { entry, lanes, day, edge, minuteAt, fade, onStretched } = stretch;
  let times: { readonly start: DateTime; readonly end: DateTime } | null = null;
  let restore: Cancel = () => {};
  const finish = () => {
    restore();
    hands.preview.value = null;
    if (hands.selectedItemId.value === entry.id) hands.selectedItemId.value = null;
  };
  return {
    cursor: 'ns-resize',
    staysInColumn: true,
    begin() {
      restore = fade();
      hands.preview.value = { entry, lanes };
    },
    move(point) {
      times = stretchedTimes(entry, day, edge, minuteAt(point));
      hands.preview.value = { entry: { ...entry, ...times }, lanes };
    },
    end() {
      const isSame =
        !times ||
        (times.start.equals(entry.start.asWall()) && times.end.equals((entry.end ?? entry.start).asWall()));
      if (isSame || !times) finish();
      else void onStretched(entry, times).finally(finish);
    },
    cancel: finish,
  };
}
