import { useEffect, useEffectEvent } from 'react';
import { useService } from '../state/services_context.tsx';
import { openLayersKey } from './open_layers.ts';

/** Going back ends what was begun on a page before it leaves the page. */
export function useEndOnBack(isOpen: boolean, end: () => void): void {
  const layers = useService(openLayersKey);
  const goBack = useEffectEvent(end);
  useEffect(() => {
    if (!isOpen) return;
    const leave = layers.add(() => {
      leave();
      goBack();
    });
    return leave;
  }, [isOpen, layers]);
}
