import { useLayoutEffect, useRef } from 'react';
import type { Cancel } from '../../base/time/clock.ts';
import type { Draw } from '../dialogs/layer.ts';
import type { Point } from '../menus/menu_place.ts';
import styles from './drag_item.module.css';
import type { DragKind, DragLayer } from './drag_layer.ts';
import type { Gesture } from './press.ts';
import { placesAt } from './under_pointer.tsx';

/** Something that can be picked up. */
export interface DragItem<Payload> extends Pick<Gesture, 'readyAfter' | 'mouseRests' | 'callOff'> {
  readonly kind: DragKind<Payload>;
  readonly payload: Payload;
  /** For those who cannot see it. */
  readonly label: string;
  /** What is picked up. It stays faint at its place until it has been moved. */
  readonly element: HTMLElement;
  /** Other pieces of the same thing. */
  readonly pieces?: Iterable<HTMLElement> | undefined;
  /** What follows the pointer. If not said, the element as it looks. */
  readonly card?: Draw | undefined;
  /** The card is as large as the element and held where that was pressed. Else it hangs by its upper left corner. */
  readonly isCardAsLarge?: boolean | undefined;
  /** So long a finger rests on it before, in milliseconds. */
  readonly rest?: number | undefined;
  /** It has rested under a finger and was let go without being moved. */
  readonly onHeld?: ((point: Point) => void) | undefined;
  /** With its first movement. */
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

/** For what is on its way to another place. */
export function fade(elements: Iterable<HTMLElement>): Cancel {
  const faint = [...elements];
  for (const { style } of faint) style.opacity = '0.25';
  return () => {
    for (const { style } of faint) style.opacity = '';
  };
}

/** It looks the same, although it no longer lies in what gave it its look. */
function copyOf(element: HTMLElement): Draw {
  const copy = element.cloneNode(true) as HTMLElement;
  const copies = [copy, ...copy.querySelectorAll<HTMLElement>('*')];
  for (const [index, part] of [element, ...element.querySelectorAll('*')].entries()) {
    const look = getComputedStyle(part);
    for (const name of look) copies[index]?.style.setProperty(name, look.getPropertyValue(name));
  }
  // It is on its way to another one.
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
