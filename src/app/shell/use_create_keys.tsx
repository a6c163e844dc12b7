import { useEffect } from 'react';
import { openLayersKey } from '../../ui_common/dialogs/open_layers.ts';
import { useService } from '../../ui_common/state/services_context.tsx';
import type { HomePageState } from './home_page.ts';

const typedIn = 'input, textarea, [contenteditable="true"]';

/** `createKeys`, with any layout, and Ctrl+N or Cmd+N where the browser hands it over. */
export function useCreateKeys(home: HomePageState): void {
  const layers = useService(openLayersKey);
  useEffect(() => {
    const keydown = (event: KeyboardEvent) => {
      const { key, code, target, altKey, ctrlKey, metaKey, shiftKey } = event;
      const isCommand = ctrlKey !== metaKey;
      if (code !== 'KeyN' || shiftKey || altKey === isCommand || (ctrlKey && metaKey)) return;
      if (event.defaultPrevented || event.isComposing || event.repeat || layers.coversHome) return;
      // On a Mac an accent begins so, for the letter that is typed next.
      if (key === 'Dead' && target instanceof Element && target.matches(typedIn)) return;
      event.preventDefault();
      home.createForCurrentTab();
    };
    window.addEventListener('keydown', keydown);
    return () => window.removeEventListener('keydown', keydown);
  }, [home, layers]);
}
