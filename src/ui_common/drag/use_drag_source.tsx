import { type RefObject, useEffect, useEffectEvent } from 'react';
import { useService } from '../state/services_context.tsx';
import { type DragItem, dragGesture } from './drag_item.tsx';
import { dragLayerKey } from './drag_layer.ts';
import { dragWithKeys } from './drag_with_keys.tsx';
import { pointOf, useGestures } from './use_gestures.tsx';

/**
 * Lets what lies inside an element be picked up: by mouse, by a finger that rests on it, and with Alt+Enter where it can
 * have the focus. `itemAt` says what the user takes hold of there; null: nothing.
 */
export function useDragSource<Payload>(
  area: RefObject<HTMLElement | null>,
  itemAt: (pressed: Element) => DragItem<Payload> | null,
): void {
  const layer = useService(dragLayerKey);
  useGestures(area, press => {
    const item = press.target instanceof Element ? itemAt(press.target) : null;
    return item && dragGesture(layer, item, pointOf(press));
  });

  const itemOf = useEffectEvent(itemAt);
  useEffect(() => {
    const element = area.current;
    const listening = new AbortController();
    const { signal } = listening;
    const press = (event: KeyboardEvent) => {
      if (event.key !== 'Enter' || !event.altKey || !(event.target instanceof Element)) return;
      // Something further inside was picked up already.
      if (event.defaultPrevented) return;
      const item = itemOf(event.target);
      if (!item) return;
      event.preventDefault();
      dragWithKeys(layer, item, signal);
    };
    element?.addEventListener('keydown', press, { signal });
    return () => listening.abort();
  }, [area, layer]);
}
