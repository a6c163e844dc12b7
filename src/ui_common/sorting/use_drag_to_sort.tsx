import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { flushSync } from 'react-dom';
import { EdgeScrolling } from '../drag/edge_scrolling.tsx';
import { tapFeedbackKey } from '../feedback/tap_feedback.ts';
import type { Point } from '../menus/menu_place.ts';
import { useService } from '../state/services_context.tsx';

interface Drag {
  readonly list: HTMLElement;
  readonly rows: readonly HTMLElement[];
  readonly from: number;
  /** Where the pointer was in the list. */
  readonly startY: number;
  /** What is held near the edge of the list, or of the page around it, scrolls it. */
  readonly scrolling: EdgeScrolling;
  pointer: Point;
  to: number;
}

/** For the handle in each `li` of a list: drags it to another place, or moves it there with the arrow keys. */
export function useDragToSort(onMove: (from: number, to: number) => void) {
  const feedback = useService(tapFeedbackKey);
  const drag = useRef<Drag>(null);

  function end(): Drag | null {
    const ended = drag.current;
    drag.current = null;
    ended?.scrolling.stop();
    for (const row of ended?.rows ?? [])
      Object.assign(row.style, { translate: '', transition: '', zIndex: '' });
    return ended;
  }

  return {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      const around = rowsAround(event.currentTarget);
      const pointer = { left: event.clientX, top: event.clientY };
      const scrolling = new EdgeScrolling(pointer, () => drag.current && showRows(drag.current), true);
      const startY = placeIn(around.list, pointer);
      drag.current = { ...around, to: around.from, startY, pointer, scrolling };
      event.currentTarget.setPointerCapture(event.pointerId);
      feedback.hapticTap();
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const { current } = drag;
      if (!current) return;
      current.pointer = { left: event.clientX, top: event.clientY };
      current.scrolling.moveTo(current.pointer);
      showRows(current);
    },
    onPointerUp() {
      const ended = end();
      if (ended && ended.to !== ended.from) onMove(ended.from, ended.to);
    },
    onPointerCancel: end,
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
      if (!step) return;
      event.preventDefault();
      const handle = event.currentTarget;
      const { rows, from } = rowsAround(handle);
      if (!rows[from + step]) return;
      flushSync(() => onMove(from, from + step));
      // A row that was moved has lost it.
      handle.focus();
    },
  };
}

/** The row that is dragged under the pointer, within the list, and the others where they make room for it. */
function showRows(drag: Drag): void {
  const { list, rows, from, startY, pointer } = drag;
  const [row, first, last] = [rows[from], rows[0], rows.at(-1)];
  if (!row || !first || !last) return;
  const highest = first.offsetTop - row.offsetTop;
  const lowest = last.offsetTop + last.offsetHeight - row.offsetTop - row.offsetHeight;
  const distance = Math.min(Math.max(placeIn(list, pointer) - startY, highest), lowest);
  const room = row.offsetHeight + (Number.parseFloat(getComputedStyle(list).rowGap) || 0);
  const middleOf = ({ offsetTop, offsetHeight }: HTMLElement) => offsetTop + offsetHeight / 2;
  const middle = middleOf(row) + distance;
  // At either end of the list it lies right over the last row there.
  drag.to = rows.filter((other, place) =>
    place < from ? middleOf(other) < middle : place > from && middleOf(other) <= middle,
  ).length;
  for (const [place, other] of rows.entries()) {
    const isPassed = (place - from) * (place - drag.to) <= 0;
    const shift = isPassed ? Math.sign(from - drag.to) * room : 0;
    other.style.transition = 'translate var(--cv-motion)';
    other.style.translate = `0 ${shift}px`;
  }
  Object.assign(row.style, { translate: `0 ${distance}px`, transition: 'none', zIndex: '1' });
}

function placeIn(list: HTMLElement, { top }: Point): number {
  return top - list.getBoundingClientRect().top + list.scrollTop;
}

function rowsAround(handle: HTMLElement) {
  const row = handle.closest('li');
  const list = row?.parentElement ?? handle;
  const rows = [...list.querySelectorAll('li')];
  return { list, rows, from: row ? rows.indexOf(row) : -1 };
}
