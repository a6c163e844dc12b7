import { useState } from 'react';
import type { HomePageState } from './home_page.ts';

/**
 * The page of a tab that was hidden is laid out anew as a whole, which takes a while. The pressed tab is seen before:
 * gives which one to mark, and what a press does.
 */
export function usePressedTab(home: HomePageState): readonly [markedId: string, press: (id: string) => void] {
  const [pressedId, setPressedId] = useState<string | null>(null);
  const press = (id: string) => {
    if (id === home.currentTabId) {
      home.selectTab(id);
      return;
    }
    setPressedId(id);
    const show = () => {
      setPressedId(null);
      home.selectTab(id);
    };
    // Right after the next frame.
    requestAnimationFrame(() => setTimeout(show));
  };
  return [pressedId ?? home.currentTabId, press];
}
