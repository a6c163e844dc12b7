import { DateTime } from '../../base/time/date_time.ts';
import type { Gesture } from '../../ui_common/drag/pointer_press.ts';
import { pointOf } from '../../ui_common/drag/use_gestures.tsx';
import type { Anchor, Point } from '../../ui_common/menus/menu_place.ts';
import type { DaySelection } from '../grid/day_selection.ts';
import type { MonthPageActions } from '../grid/month_page_options.ts';
import { drawDays, holdDay } from './drawn_days.ts';
import type { MonthHands } from './month_hands.ts';
import { cellAt, cellsOf, dateAtPosition } from './place_in_months.tsx';

interface DrawnOn {
  readonly months: HTMLElement;
  readonly hands: MonthHands;
  readonly selection: DaySelection;
  readonly actions: MonthPageActions;
}

/** Begins to draw days, or only to hold one, on the free room of a day. Null: something else was pressed. */
export function beginDrawing(
  { months, hands, selection, actions }: DrawnOn,
  pressed: Element,
  press: PointerEvent,
): Gesture | null {
  const { onDaysDrawn, onDayHeld } = actions;
  let point = pointOf(press);
  const cell = cellAt(months, point);
  if (!cell || pressed.closest('li, button') || isBesideBar(press)) return null;
  const from = DateTime.ofEpochDay(Number(cell.dataset.day));
  const isMouse = press.pointerType === 'mouse';
  const onHeld = (day: DateTime) => {
    selection.day = day;
    onDayHeld?.(day, cell);
  };
  if (!onDaysDrawn) return isMouse || !onDayHeld ? null : holdDay(() => onHeld(from));
  return drawDays(hands, {
    ...{ from, isMouse, onHeld },
    dayAt(next) {
      point = next;
      return dateAtPosition(months, next);
    },
    onDrawn(first, last) {
      const [firstCell] = cellsOf(months, { first: first.epochDay, last: first.epochDay });
      // Chooses a day in sight: the months must not move away from under the form that opens.
      const isSeen = firstCell && isInSight(firstCell, months);
      selection.day = isSeen ? first : dateAtPosition(months, point);
      return onDaysDrawn(first, last, drawnPiece(months, first, last, point));
    },
  });
}

/** The drawn days in the row where the pointer let go: the form that opens stands beside them. */
function drawnPiece(months: HTMLElement, first: DateTime, last: DateTime, point: Point): Anchor | undefined {
  const row = cellAt(months, point)?.parentElement;
  if (!row) return undefined;
  const cells = cellsOf(months, { first: first.epochDay, last: last.epochDay }).filter(cell =>
    row.contains(cell),
  );
  const [from, to] = [cells[0], cells.at(-1)];
  if (!from || !to) return undefined;
  return {
    getBoundingClientRect() {
      const { left, top } = from.getBoundingClientRect();
      const { right, bottom } = to.getBoundingClientRect();
      return { left, top, right, bottom };
    },
  };
}

/** Whether the press has just missed a bar. */
function isBesideBar({ clientX, clientY }: PointerEvent): boolean {
  const around = [
    [-2, 0],
    [2, 0],
    [0, -2],
    [0, 2],
  ] as const;
  return around.some(([x, y]) => document.elementFromPoint(clientX + x, clientY + y)?.closest('li'));
}

function isInSight(cell: HTMLElement, months: HTMLElement): boolean {
  const [{ top, height }, sight] = [cell.getBoundingClientRect(), months.getBoundingClientRect()];
  const middle = top + height / 2;
  return middle > sight.top && middle < sight.bottom;
}
