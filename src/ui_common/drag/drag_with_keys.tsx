import type { Point } from '../menus/menu_place.ts';
import { type DragItem, dragGesture } from './drag_item.tsx';
import type { DragLayer } from './drag_layer.ts';
import { scrollNearEdge } from './edge_scrolling.tsx';

/** Pixels that the point moves at a time: few enough to step over no place. */
const step = 6;

const directions: Partial<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-step, 0],
  ArrowRight: [step, 0],
  ArrowUp: [0, -step],
  ArrowDown: [0, step],
};

/**
 * Moves something that was picked up by keyboard: the arrows lead to the next place that takes it, Enter lets go. They
 * move the same point as a mouse does, so no place needs to know of them.
 */
export function dragWithKeys<Payload>(layer: DragLayer, item: DragItem<Payload>, gone: AbortSignal): void {
  const { left, top, width, height } = item.element.getBoundingClientRect();
  let point: Point = { left: left + width / 2, top: top + height / 2 };
  const gesture = dragGesture(layer, item, point);
  const listening = new AbortController();
  const over = AbortSignal.any(item.callOff ? [gone, item.callOff] : [gone]);
  const signal = AbortSignal.any([listening.signal, over]);

  function finish(how: 'end' | 'cancel'): void {
    listening.abort();
    gesture[how]();
  }

  function press(event: KeyboardEvent): void {
    const direction = directions[event.key];
    event.preventDefault();
    event.stopImmediatePropagation();
    if (direction) point = moveOn(layer, gesture.move, point, direction);
    else if (event.key === 'Enter' || event.key === ' ') finish('end');
    else if (event.key === 'Escape' || event.key === 'Tab') finish('cancel');
  }

  gesture.begin();
  gesture.move(point);
  over.addEventListener('abort', () => gesture.cancel(), { signal: listening.signal });
  window.addEventListener('keydown', press, { capture: true, signal });
  window.addEventListener('pointerdown', () => finish('cancel'), { capture: true, signal });
  window.addEventListener('blur', () => finish('cancel'), { signal });
}

/** The middle of the next place, or the point itself when there is none in this direction. */
function moveOn(
  layer: DragLayer,
  move: (point: Point) => void,
  from: Point,
  [x, y]: readonly [x: number, y: number],
): Point {
  const before = layer.drop;
  const onFrom = ({ left, top }: Point): Point => ({ left: left + x, top: top + y });
  let near = from;
  do {
    if (!scrollNearEdge(near, { left: x, top: y })) near = onFrom(near);
    if (!isInWindow(near)) {
      move(from);
      return from;
    }
    move(near);
  } while (!layer.drop || layer.drop === before);

  const reached = layer.drop;
  let far = near;
  while (layer.drop === reached && isInWindow(far)) {
    far = onFrom(far);
    move(far);
  }
  const middle = { left: (near.left + far.left) / 2, top: (near.top + far.top) / 2 };
  move(middle);
  return middle;
}

function isInWindow({ left, top }: Point): boolean {
  return left > 0 && top > 0 && left < innerWidth && top < innerHeight;
}
