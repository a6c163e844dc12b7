import { useEffect } from 'react';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { HomePageState } from './home_page.ts';

const typedIn = 'input, textarea, [contenteditable="true"]';

/**
 * Creates an item by `createKeys`, with any keyboard layout, or by Ctrl+N or Cmd+N where the browser hands that over.
 */
export function useCreateKeys(home: HomePageState): void {
  const layers = useService(openLayersKey);
  useEffect(() => {
    const keydown = (event: KeyboardEvent) => {
      const { key, code, target, altKey, ctrlKey, metaKey, shiftKey } = event;
      const isCommand = ctrlKey !== metaKey;
      if (code !== 'KeyN' || shiftKey || altKey === isCommand || (ctrlKey && metaKey)) return;
      if (event.defaultPrevented || event.isComposing || event.repeat || layers.coversHome) return;
      // On a Mac this is the beginning of an accent for the letter that is typed next.
      if (key === 'Dead' && target instanceof Element && target.matches(typedIn)) return;
      event.preventDefault();
      home.createForCurrentTab();
    };
    window.addEventListener('keydown', keydown);
    return () => window.removeEventListener('keydown', keydown);
  }, [home, layers]);
}
