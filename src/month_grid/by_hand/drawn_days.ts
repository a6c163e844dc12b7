import type { DateTime } from '../../base/time/date_time.ts';
import { draftTitle, type ViewEntry } from '../../events/range/view_entry.ts';
import type { Gesture } from '../../ui_common/drag/press.ts';
import type { Point } from '../../ui_common/menus/menu_place.ts';
import type { MonthHands } from './month_hands.ts';

export const newEventBlue = 0xff448aff;

/** Days that are being drawn, in either order. */
export function rangePreviewItem(from: DateTime, to: DateTime): ViewEntry {
  const title = draftTitle({ allDay: true });
  const [start, end] = inOrder(from, to);
  return {
    ...{ id: '__month_range_selection_preview__', title, storedTitle: title, categoryId: '' },
    ...{ start, end, allDay: true, color: newEventBlue, storedColor: newEventBlue, kind: 'event' },
    ...{ description: null, location: null, completed: false, specialData: null, recurrence: null },
  };
}

/** So long a finger rests on a day before it does more than press, in milliseconds. */
const drawingRest = 360;

interface DrawnDays {
  readonly from: DateTime;
  readonly isMouse: boolean;
  readonly dayAt: (point: Point) => DateTime | null;
  /** What was drawn stays in sight until the answer has resolved. */
  readonly onDrawn: (first: DateTime, last: DateTime) => Promise<unknown>;
  /** A finger has rested on a day and let go there. */
  readonly onHeld: (day: DateTime) => void;
}

/** From the day that was pressed to the one where the pointer lets go. */
export function drawDays(hands: MonthHands, { from, isMouse, dayAt, onDrawn, onHeld }: DrawnDays): Gesture {
  let to = from;
  const show = (isShown: boolean) => {
    hands.drawn.value = isShown ? rangePreviewItem(from, to) : null;
  };
  return {
    rest: drawingRest,
    begin() {
      hands.selectedItemId.value = null;
      show(true);
    },
    move(point) {
      const day = dayAt(point) ?? to;
      if (day.isSameDay(to)) return;
      to = day;
      show(true);
    },
    end() {
      if (!isMouse && from.isSameDay(to)) {
        show(false);
        onHeld(from);
      } else {
        void onDrawn(...inOrder(from, to)).finally(() => show(false));
      }
    },
    cancel: () => show(false),
  };
}

/** A finger rests on a day where none are drawn. One that goes on to another place meant something else. */
export function holdDay(onHeld: () => void): Gesture {
  let hasMoved = false;
  return {
    rest: drawingRest,
    begin() {},
    move() {
      hasMoved = true;
    },
    end() {
      if (!hasMoved) onHeld();
    },
    cancel() {},
  };
}

function inOrder(a: DateTime, b: DateTime): [first: DateTime, last: DateTime] {
  return a.isAfter(b) ? [b, a] : [a, b];
}
