import { type PointerEvent, useRef } from 'react';

/** A sheet closes when it was pulled further than this many pixels, or faster than this many in a millisecond. */
const farEnough = 100;
const fastEnough = 0.5;

/** Handlers for the part of a sheet by which it can be pulled down. */
export function useDragToClose(close: () => void) {
  const start = useRef<{ readonly y: number; readonly time: number }>(null);

  function end(event: PointerEvent<HTMLElement>): number {
    const begun = start.current;
    start.current = null;
    // From here the sheet moves on by itself, back up or out of sight.
    Object.assign(sheetOf(event).style, { translate: '', transition: '' });
    const distance = begun ? event.clientY - begun.y : 0;
    const isFast = begun !== null && distance / (event.timeStamp - begun.time) > fastEnough;
    return distance > farEnough || isFast ? distance : 0;
  }

  return {
    onPointerDown(event: PointerEvent<HTMLElement>) {
      if (event.target instanceof Element && event.target.closest('a, button')) return;
      start.current = { y: event.clientY, time: event.timeStamp };
      event.currentTarget.setPointerCapture(event.pointerId);
    },
    onPointerMove(event: PointerEvent<HTMLElement>) {
      if (!start.current) return;
      const distance = Math.max(0, event.clientY - start.current.y);
      Object.assign(sheetOf(event).style, { translate: `0 ${distance}px`, transition: 'none' });
    },
    onPointerUp(event: PointerEvent<HTMLElement>) {
      if (end(event) > 0) close();
    },
    onPointerCancel(event: PointerEvent<HTMLElement>) {
      end(event);
    },
  };
}

function sheetOf(event: PointerEvent<HTMLElement>): HTMLElement {
  return event.currentTarget.closest<HTMLElement>('[role="dialog"]') ?? event.currentTarget;
}
