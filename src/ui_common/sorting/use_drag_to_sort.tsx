import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { flushSync } from 'react-dom';
import { tapFeedbackKey } from '../feedback/tap_feedback.ts';
import { useService } from '../state/services_context.tsx';

interface Drag {
  readonly rows: readonly HTMLElement[];
  readonly from: number;
  /** Where the pointer was in the list. */
  readonly startY: number;
  to: number;
}

/** So near to the edge of a list that scrolls, what is dragged scrolls it. */
const edge = 24;

/** For the handle in each `li` of a list: drags it to another place, or moves it there with the arrow keys. */
export function useDragToSort(onMove: (from: number, to: number) => void) {
  const feedback = useService(tapFeedbackKey);
  const drag = useRef<Drag>(null);

  function end(): Drag | null {
    const ended = drag.current;
    drag.current = null;
    for (const row of ended?.rows ?? [])
      Object.assign(row.style, { translate: '', transition: '', zIndex: '' });
    return ended;
  }

  return {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      const { list, rows, from } = rowsAround(event.currentTarget);
      drag.current = { rows, from, to: from, startY: event.clientY + list.scrollTop };
      event.currentTarget.setPointerCapture(event.pointerId);
      feedback.hapticTap();
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      const { current } = drag;
      const row = current?.rows[current.from];
      if (!current || !row) return;
      const { list } = rowsAround(event.currentTarget);
      const { top, bottom } = list.getBoundingClientRect();
      if (event.clientY < top + edge) list.scrollTop -= 8;
      if (event.clientY > bottom - edge) list.scrollTop += 8;
      const distance = event.clientY + list.scrollTop - current.startY;
      const middle = row.offsetTop + row.offsetHeight / 2 + distance;
      current.to = current.rows.filter(
        (other, place) => place !== current.from && other.offsetTop + other.offsetHeight / 2 < middle,
      ).length;
      for (const [place, other] of current.rows.entries()) {
        const isPassed = (place - current.from) * (place - current.to) <= 0;
        const shift = isPassed ? Math.sign(current.from - current.to) * row.offsetHeight : 0;
        other.style.transition = 'translate var(--cv-motion)';
        other.style.translate = `0 ${shift}px`;
      }
      Object.assign(row.style, { translate: `0 ${distance}px`, transition: 'none', zIndex: '1' });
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

function rowsAround(handle: HTMLElement) {
  const row = handle.closest('li');
  const list = row?.parentElement ?? handle;
  const rows = [...list.querySelectorAll('li')];
  return { list, rows, from: row ? rows.indexOf(row) : -1 };
}
