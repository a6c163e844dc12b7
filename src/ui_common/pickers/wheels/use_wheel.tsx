import {
  type MouseEvent,
  type PointerEvent,
  useEffect,
  useEffectEvent,
  useLayoutEffect,
  useRef,
} from 'react';

/** Pixels that a mouse may move and still press an entry. */
const pressSlop = 4;
/** How long a wheel that is let go runs on at its speed, in milliseconds. */
const runOut = 180;
/** Milliseconds of rest before letting go, after which the wheel does not run on. */
const restBeforeRelease = 60;

interface Drag {
  readonly startY: number;
  readonly startTop: number;
  readonly y: number;
  readonly time: number;
  /** The speed in pixels a millisecond. */
  readonly speed: number;
  readonly hasMoved: boolean;
}

/**
 * Turns a list that snaps to its entries. Fingers and touchpads scroll it as they scroll everything; a mouse also drags
 * it, and moves it by one entry for each notch of its wheel.
 */
export function useWheel(count: number, value: number, onChange: (value: number) => void) {
  const list = useRef<HTMLDivElement>(null);
  /** The entry to which the wheel glides by itself. Those that it passes on the way are not chosen. */
  const target = useRef<number>(null);
  const drag = useRef<Drag>(null);
  /** Whether the last press was a drag, whose end the browser takes for a press too. */
  const wasDragged = useRef(false);

  useLayoutEffect(() => {
    if (!list.current || target.current === value || placeOf(list.current, count) === value) return;
    target.current = null;
    list.current.scrollTo({ top: value * entryHeight(list.current, count), behavior: 'instant' });
  });

  function turnTo(wanted: number): void {
    if (!list.current) return;
    const next = Math.min(Math.max(wanted, 0), count - 1);
    const top = next * entryHeight(list.current, count);
    if (Math.abs(list.current.scrollTop - top) < 1) {
      rest();
    } else {
      target.current = next;
      list.current.scrollTo({ top });
    }
    if (next !== value) onChange(next);
  }

  function rest(): void {
    target.current = null;
    if (!drag.current?.hasMoved) list.current?.style.removeProperty('scroll-snap-type');
  }

  function follow(): void {
    if (!list.current || target.current !== null) return;
    const place = placeOf(list.current, count);
    if (place !== value) onChange(place);
  }

  function takeHold(): void {
    target.current = null;
  }

  const turnByWheel = useEffectEvent((event: WheelEvent) => {
    const notches = notchesOf(event);
    if (notches === 0 || event.ctrlKey) return takeHold();
    event.preventDefault();
    turnTo((target.current ?? value) + notches);
  });
  useEffect(() => {
    const listening = new AbortController();
    list.current?.addEventListener('wheel', turnByWheel, { passive: false, signal: listening.signal });
    return () => listening.abort();
  }, []);

  function beginDrag(event: PointerEvent): void {
    wasDragged.current = false;
    if (event.pointerType !== 'mouse' || event.button !== 0 || !list.current) return;
    takeHold();
    list.current.setPointerCapture(event.pointerId);
    const { clientY: y, timeStamp: time } = event;
    drag.current = { startY: y, startTop: list.current.scrollTop, y, time, speed: 0, hasMoved: false };
  }

  function moveDrag({ clientY: y, timeStamp: time }: PointerEvent): void {
    const held = drag.current;
    if (!held || !list.current) return;
    const hasMoved = held.hasMoved || Math.abs(y - held.startY) > pressSlop;
    drag.current = { ...held, y, time, speed: (y - held.y) / Math.max(time - held.time, 1), hasMoved };
    if (!hasMoved) return;
    list.current.style.scrollSnapType = 'none';
    list.current.scrollTo({ top: held.startTop + held.startY - y, behavior: 'instant' });
  }

  function endDrag({ timeStamp }: PointerEvent): void {
    const held = drag.current;
    drag.current = null;
    if (!held?.hasMoved || !list.current) return;
    wasDragged.current = true;
    const speed = timeStamp - held.time > restBeforeRelease ? 0 : held.speed;
    const top = list.current.scrollTop - speed * runOut;
    turnTo(Math.round(top / entryHeight(list.current, count)));
  }

  function press({ clientY }: MouseEvent): void {
    if (!list.current || wasDragged.current) return;
    const { top, height } = list.current.getBoundingClientRect();
    const distance = clientY - (top + height / 2);
    turnTo(value + Math.round(distance / entryHeight(list.current, count)));
  }

  return {
    turnTo,
    handlers: {
      ref: list,
      onScroll: follow,
      onScrollEnd() {
        rest();
        follow();
      },
      onTouchStart: takeHold,
      onPointerDown: beginDrag,
      onPointerMove: moveDrag,
      onPointerUp: endDrag,
      onPointerCancel: endDrag,
      onClick: press,
    },
  };
}

function entryHeight(list: HTMLElement, count: number): number {
  return (list.scrollHeight - list.clientHeight) / Math.max(count - 1, 1) || 1;
}

function placeOf(list: HTMLElement, count: number): number {
  return Math.round(list.scrollTop / entryHeight(list, count));
}

/** How far a mouse wheel was turned; 0 for what scrolls smoothly. Only this old measure tells them apart. */
function notchesOf(event: WheelEvent & { readonly wheelDeltaY?: number }): number {
  const notches = (event.wheelDeltaY ?? 0) / -120;
  return Number.isInteger(notches) ? notches : 0;
}
