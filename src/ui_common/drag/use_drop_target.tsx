import { type RefObject, useContext, useEffect, useEffectEvent } from 'react';
import { ServicesContext } from '../state/services_context.tsx';
import { type DragKind, type DropAt, dragLayerKey } from './drag_layer.ts';

/**
 * Lets an element take what is dragged over it. `dropAt` says what letting go at a point would do, and is asked all the
 * time.
 */
export function useDropTarget<Payload>(
  area: RefObject<HTMLElement | null>,
  kind: DragKind<Payload>,
  dropAt: DropAt<Payload>,
): void {
  const services = useContext(ServicesContext);
  const ask = useEffectEvent(dropAt);
  useEffect(
    () => services.find(dragLayerKey)?.addTarget(area.current, kind, (payload, point) => ask(payload, point)),
    [services, area, kind],
  );
}
