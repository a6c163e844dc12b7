import {
  type KeyboardEvent,
  type PointerEvent,
  type RefObject,
  useContext,
  useEffect,
  useLayoutEffect,
  useRef,
  useState,
} from 'react';
import type { Cancel } from '../../base/time/clock.ts';
import type { Gesture } from '../drag/pointer_press.ts';
import { followPress, isMainPress, pointOf, useGestures } from '../drag/use_gestures.tsx';
import type { Point } from '../menus/menu_place.ts';
import { ServicesContext } from '../state/services_context.tsx';

/** Moves a row. The result resolves when the list shows the new order. */
type Move = (from: number, to: number) => unknown;

const handleMark = 'data-sorts';
/** Marks the row that is held, for style sheets. */
const liftedMark = 'data-lifted';

/**
 * Properties for the handle in each `li` of a list, which drags the row to another place, or moves it there with the
 * arrow keys.
 */
export function useDragToSort(onMove: Move) {
  const services = useContext(ServicesContext);
  const cancel = useRef<Cancel>(null);
  const isMoving = useRef(false);
  const [moved, setMoved] = useState<{ readonly list: HTMLElement; readonly place: number } | null>(null);

  useEffect(() => () => cancel.current?.(), []);

  // Gives the handle the focus again: the row has another place by now, and may have lost it on its way.
  useLayoutEffect(() => {
    if (moved) rowsOf(moved.list)[moved.place]?.querySelector<HTMLElement>(`[${handleMark}]`)?.focus();
  }, [moved]);

  async function moveByKey(handle: HTMLElement, step: number): Promise<void> {
    const { list, rows, from } = rowsAround(handle);
    const place = from + step;
    if (!rows[place] || isMoving.current) return;
    isMoving.current = true;
    try {
      await onMove(from, place);
      setMoved({ list, place });
    } finally {
      isMoving.current = false;
    }
  }

  return {
    [handleMark]: '',
    onPointerDown({ nativeEvent, currentTarget }: PointerEvent<HTMLElement>) {
      if (!isMainPress(nativeEvent)) return;
      const gesture = sortGesture(currentTarget, pointOf(nativeEvent), onMove);
      cancel.current = followPress(nativeEvent, gesture, services);
    },
    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      const step = { ArrowUp: -1, ArrowDown: 1 }[event.key];
      if (!step) return;
      event.preventDefault();
      void moveByKey(event.currentTarget, step);
    },
  };
}

/** Lets the rows themselves be dragged, too, not only their handles. A finger rests there first, or it scrolls. */
export function useRowsToSort(list: RefObject<HTMLElement | null>, onMove: Move): void {
  useGestures(list, press => {
    const pressed = press.target instanceof Element ? press.target : null;
    const row = pressed?.closest('li');
    if (!row || pressed?.closest(`[${handleMark}]`)) return null;
    return { ...sortGesture(row, pointOf(press), onMove), rest: 500 };
  });
}

function sortGesture(handle: HTMLElement, start: Point, onMove: Move): Gesture {
  const { list, rows, from } = rowsAround(handle);
  const startY = placeIn(list, start);
  let to = from;

  function restore(): void {
    rows[from]?.removeAttribute(liftedMark);
    for (const { style } of rows) Object.assign(style, { translate: '', transition: '', zIndex: '' });
  }

  return {
    cursor: 'grabbing',
    staysInColumn: true,
    begin() {
      rows[from]?.setAttribute(liftedMark, '');
    },
    move(point) {
      to = showRows(list, rows, from, placeIn(list, point) - startY);
    },
    end() {
      void Promise.resolve(to === from ? null : onMove(from, to)).finally(restore);
    },
    cancel: restore,
  };
}

/**
 * Shows the dragged row as far from its place as the pointer, within the list, and moves the others where they make
 * room for it. Gives the place that the row would take.
 */
function showRows(list: HTMLElement, rows: readonly HTMLElement[], from: number, dragged: number): number {
  const [row, first, last] = [rows[from], rows[0], rows.at(-1)];
  if (!row || !first || !last) return from;
  const highest = first.offsetTop - row.offsetTop;
  const lowest = last.offsetTop + last.offsetHeight - row.offsetTop - row.offsetHeight;
  const distance = Math.min(Math.max(dragged, highest), lowest);
  const room = row.offsetHeight + (Number.parseFloat(getComputedStyle(list).rowGap) || 0);
  const top = row.offsetTop + distance;
  const bottom = top + row.offsetHeight;
  // A row makes room when it is covered by half.
  const to = rows.filter((other, place) => {
    const middle = other.offsetTop + other.offsetHeight / 2;
    return place < from ? middle < top : place > from && middle < bottom;
  }).length;
  for (const [place, other] of rows.entries()) {
    const isPassed = (place - from) * (place - to) <= 0;
    const shift = isPassed ? Math.sign(from - to) * room : 0;
    other.style.transition = 'translate var(--cv-motion)';
    other.style.translate = `0 ${shift}px`;
  }
  Object.assign(row.style, { translate: `0 ${distance}px`, transition: 'none', zIndex: '1' });
  return to;
}

function placeIn(list: HTMLElement, { top }: Point): number {
  return top - list.getBoundingClientRect().top + list.scrollTop;
}

function rowsOf(list: HTMLElement): readonly HTMLElement[] {
  return [...list.querySelectorAll('li')];
}

function rowsAround(handle: HTMLElement) {
  const row = handle.closest('li');
  const list = row?.parentElement ?? handle;
  const rows = rowsOf(list);
  return { list, rows, from: row ? rows.indexOf(row) : -1 };
}
