import type { Cancel } from '../../base/time/clock.ts';
import { DateTime } from '../../base/time/date_time.ts';
import type { ViewEntry } from '../../events/range/view_entry.ts';
import type { Gesture } from '../../ui_common/drag/pointer_press.ts';
import type { Point } from '../../ui_common/menus/menu_place.ts';
import type { ItemHands } from './item_hands.ts';

interface Stretch {
  readonly entry: ViewEntry;
  readonly edge: 'start' | 'end';
  /** The first or the last day of the item when that end lies at a point, by its `epochDay`. */
  readonly dayAt: (point: Point) => number | null;
  /** Makes the bar faint that shows the item as it is stored. */
  readonly fade: () => Cancel;
  /** Shows the item as it would be. Null: no longer. */
  readonly show: (entry: ViewEntry | null) => void;
  readonly onStretched: (times: { readonly start: DateTime; readonly end: DateTime }) => Promise<unknown>;
}

/** Moves one end of an all-day item by whole days. It keeps at least one. */
export function stretchItem(
  hands: ItemHands,
  { entry, edge, dayAt, fade, show, onStretched }: Stretch,
): Gesture {
  let times = { start: entry.start, end: entry.end ?? entry.start };
  let restore: Cancel = () => {};
  const finish = () => {
    restore();
    show(null);
    if (hands.selectedItemId.value === entry.id) hands.selectedItemId.value = null;
  };
  return {
    cursor: 'ew-resize',
    begin() {
      restore = fade();
      show(entry);
    },
    move(point) {
      const day = dayAt(point);
      if (day === null) return;
      const next = spanUpTo(entry, edge, day);
      if (next.start.equals(times.start) && next.end.equals(times.end)) return;
      times = next;
      show({ ...entry, ...times });
    },
    end() {
      const isSame = times.start.equals(entry.start) && times.end.equals(entry.end ?? entry.start);
      if (isSame) finish();
      else void onStretched(times).finally(finish);
    },
    cancel: finish,
  };
}

function spanUpTo({ start, end }: ViewEntry, edge: Stretch['edge'], day: number) {
  const last = end ?? start;
  return edge === 'start'
    ? { start: DateTime.ofEpochDay(Math.min(day, last.epochDay)), end: last }
    : { start, end: DateTime.ofEpochDay(Math.max(day, start.epochDay)) };
}
