import { useLayoutEffect, useRef } from 'react';
import type { Cancel } from '../../base/time/clock.ts';
import type { Draw } from '../dialogs/layer.ts';
import type { Point } from '../menus/menu_place.ts';
import styles from './drag_item.module.css';
import type { DragKind, DragLayer } from './drag_layer.ts';
import type { Gesture } from './pointer_press.ts';
import { placesAt } from './under_pointer.tsx';

/** Something that can be picked up. */
export interface DragItem<Payload> extends Pick<Gesture, 'readyAfter' | 'mouseRests' | 'callOff'> {
  readonly kind: DragKind<Payload>;
  readonly payload: Payload;
  /** The name by which a screen reader calls it. */
  readonly label: string;
  /** The element that is picked up. It stays faint at its place until the thing has been moved. */
  readonly element: HTMLElement;
  /** Other elements of the same thing, which are faint too. */
  readonly pieces?: Iterable<HTMLElement> | undefined;
  /** Draws what follows the pointer. Without it, a copy of the element does. */
  readonly card?: Draw | undefined;
  /**
   * Whether the card is as large as the element and held where that was pressed. Else it hangs by its upper left
   * corner.
   */
  readonly isCardAsLarge?: boolean | undefined;
  /** Milliseconds that a finger rests on the element before it picks it up. */
  readonly rest?: number | undefined;
  /** Called when the element was let go without being moved, after a finger has rested on it. */
  readonly onHeld?: ((point: Point) => void) | undefined;
  /** Called at the first movement. */
  readonly onMoved?: (() => void) | undefined;
}

export function dragGesture<Payload>(layer: DragLayer, item: DragItem<Payload>, start: Point): Gesture {
  const { element, card, isCardAsLarge = !card, rest = 500, readyAfter, mouseRests, callOff } = item;
  let restore: Cancel = () => {};
  let grip = { left: 0, top: 0 };
  let hasMoved = false;

  function carryTo({ left, top }: Point): void {
    layer.cardPlace.value = { left: left - grip.left, top: top - grip.top };
  }

  return {
    ...{ rest, readyAfter, mouseRests, callOff },
    cursor: 'grabbing',
    begin() {
      if (isCardAsLarge) {
        const { left, top } = element.getBoundingClientRect();
        grip = { left: start.left - left, top: start.top - top };
      }
      layer.pickUp({ ...item, card: card ?? copyOf(element) });
      restore = fade([element, ...(item.pieces ?? [])]);
      carryTo(start);
    },
    move(point) {
      if (!hasMoved) item.onMoved?.();
      hasMoved = true;
      carryTo(point);
      layer.moveTo(point, placesAt(point));
    },
    end() {
      void layer.letGo().finally(restore);
      if (!hasMoved) item.onHeld?.(start);
    },
    cancel() {
      layer.cancel();
      restore();
    },
  };
}

/** Makes elements faint while they are on their way to another place. */
export function fade(elements: Iterable<HTMLElement>): Cancel {
  const faint = [...elements];
  for (const { style } of faint) style.opacity = '0.25';
  return () => {
    for (const { style } of faint) style.opacity = '';
  };
}

/** Draws a copy that looks the same, although it no longer lies in what gave the element its look. */
function copyOf(element: HTMLElement): Draw {
  const copy = element.cloneNode(true) as HTMLElement;
  const copies = [copy, ...copy.querySelectorAll<HTMLElement>('*')];
  for (const [index, part] of [element, ...element.querySelectorAll('*')].entries()) {
    const look = getComputedStyle(part);
    for (const name of look) copies[index]?.style.setProperty(name, look.getPropertyValue(name));
  }
  // The copy shows no time, since it is on its way to another one.
  copy.querySelector('time')?.style.setProperty('visibility', 'hidden');
  const { width, height } = element.getBoundingClientRect();
  Object.assign(copy.style, { width: `${width}px`, height: `${height}px`, position: 'static', margin: '0' });
  return () => <Copied element={copy} />;
}

function Copied({ element }: { readonly element: HTMLElement }) {
  const place = useRef<HTMLDivElement>(null);
  useLayoutEffect(() => place.current?.replaceChildren(element), [element]);
  return <div ref={place} className={styles.copy} style={{ borderRadius: element.style.borderRadius }} />;
}
