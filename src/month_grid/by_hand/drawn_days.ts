import type { DateTime } from '../../base/time/date_time.ts';
import { draftTitle, type ViewEntry } from '../../events/range/view_entry.ts';
import type { Gesture } from '../../ui_common/drag/pointer_press.ts';
import type { Point } from '../../ui_common/menus/menu_place.ts';
import type { MonthHands } from './month_hands.ts';

export const newEventBlue = 0xff448aff;

/** The item that stands for days while they are drawn. They may come in either order. */
export function rangePreviewItem(from: DateTime, to: DateTime): ViewEntry {
  const title = draftTitle({ allDay: true });
  const [start, end] = inOrder(from, to);
  return {
    ...{ id: '__month_range_selection_preview__', title, storedTitle: title, categoryId: '' },
    ...{ start, end, allDay: true, color: newEventBlue, storedColor: newEventBlue, kind: 'event' },
    ...{ description: null, location: null, completed: false, specialData: null, recurrence: null },
  };
}

/** Milliseconds that a finger rests on a day before it does more than press. */
const drawingRest = 360;

interface DrawnDays {
  readonly from: DateTime;
  readonly isMouse: boolean;
  readonly dayAt: (point: Point) => DateTime | null;
  /** Called with the drawn days, which stay marked until the result has resolved. */
  readonly onDrawn: (first: DateTime, last: DateTime) => Promise<unknown>;
  /** Called when a finger has rested on a day and let go there. */
  readonly onHeld: (day: DateTime) => void;
}

/** Draws days, from the one that was pressed to the one where the pointer lets go. */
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

/**
 * Waits for a finger that rests on a day, where none are drawn. One that goes on to another place meant something else.
 */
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
