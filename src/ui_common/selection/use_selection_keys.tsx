import { useEffect, useEffectEvent } from 'react';
import { openLayersKey } from '../dialogs/open_layers.ts';
import { useService } from '../state/services_context.tsx';

interface SelectionKeys {
  readonly onSelectAll: () => void;
  readonly onEnd: () => void;
}

/** The keys of a page on which several items are being chosen: Ctrl+A chooses all of them, Escape ends it. */
export function useSelectionKeys({ onSelectAll, onEnd }: SelectionKeys): void {
  const layers = useService(openLayersKey);
  const press = useEffectEvent((event: KeyboardEvent) => {
    const { key, target, defaultPrevented, isComposing } = event;
    const isAll = (event.ctrlKey || event.metaKey) && key.toLowerCase() === 'a';
    const isTyping = target instanceof Element && target.matches('input, textarea, [contenteditable]');
    if (!(isAll || key === 'Escape') || isTyping || defaultPrevented || isComposing || layers.coversHome) {
      return;
    }
    event.preventDefault();
    if (isAll) onSelectAll();
    else onEnd();
  });
  useEffect(() => {
    const listener = (event: KeyboardEvent) => press(event);
    window.addEventListener('keydown', listener);
    return () => window.removeEventListener('keydown', listener);
  }, []);
}
