import { useEffect, useEffectEvent } from 'react';
import { useService } from '../state/services_context.tsx';
import { openLayersKey } from './open_layers.ts';

/**
 * Lets going back end what was begun on a page, such as a search, before it leaves the page. An `end` that first has to
 * save or to ask gives a promise, and may leave it open: going back then calls it again.
 */
export function useEndOnBack(isOpen: boolean, end: () => unknown): void {
  const layers = useService(openLayersKey);
  const goBack = useEffectEvent(end);
  useEffect(() => {
    if (!isOpen) return;
    const close = () => {
      if (!(goBack() instanceof Promise)) leave();
    };
    const leave = layers.add(close, null);
    return leave;
  }, [isOpen, layers]);
}
