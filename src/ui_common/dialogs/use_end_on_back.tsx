import { useEffect, useEffectEvent } from 'react';
import { useService } from '../state/services_context.tsx';
import { openLayersKey } from './open_layers.ts';

/**
 * Going back ends what was begun on a page before it leaves the page. What first has something to save or to ask, and so
 * gives a promise, may stay open: going back then asks it again.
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
