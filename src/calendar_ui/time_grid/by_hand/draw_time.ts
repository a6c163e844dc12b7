import type { DateTime } from '../../../base/time/date_time.ts';
import { draftTitle } from '../../../events/range/view_entry.ts';
import { rangePreviewItem } from '../../../month_grid/by_hand/drawn_days.ts';
import type { Gesture } from '../../../ui_common/drag/pointer_press.ts';
import type { Point } from '../../../ui_common/menus/menu_place.ts';
import type { GridHands } from './grid_hands.ts';
import { drawnTimes } from './times_by_hand.ts';

interface DrawnTime {
  /** The day as `epochDay`. */
  readonly day: number;
  readonly minute: number;
  readonly minuteAt: (point: Point) => number;
  /** Creates what was drawn, which stays in sight until the answer has resolved. */
  readonly onDrawn: (times: { readonly start: DateTime; readonly end: DateTime }) => Promise<unknown>;
}

/** Draws an event from the time that was pressed to the one where the pointer lets go, on the same day. */
export function drawTime(hands: GridHands, { day, minute, minuteAt, onDrawn }: DrawnTime): Gesture {
  let times = drawnTimes(day, minute, minute);
  const show = () => {
    const { start, end } = times;
    const title = draftTitle({ allDay: false });
    hands.preview.value = { entry: { ...rangePreviewItem(start, end), title, allDay: false } };
  };
  const hide = () => {
    hands.preview.value = null;
  };
  return {
    rest: 360,
    staysInColumn: true,
    begin: show,
    move(point) {
      times = drawnTimes(day, minute, minuteAt(point));
      show();
    },
    end: () => void onDrawn(times).finally(hide),
    cancel: hide,
  };
}
