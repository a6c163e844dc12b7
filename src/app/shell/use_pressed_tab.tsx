import { useRef, useState } from 'react';
import type { HomePageState } from './home_page.ts';

/**
 * The page of a tab that was hidden is laid out anew as a whole, which takes a while. The pressed tab is seen before:
 * gives which one to mark, and what a press does.
 */
export function usePressedTab(home: HomePageState): readonly [markedId: string, press: (id: string) => void] {
  const [pressedId, setPressedId] = useState<string | null>(null);
  const lastPressedId = useRef<string | null>(null);
  const press = (id: string) => {
    if (lastPressedId.current === null && id === home.currentTabId) {
      home.selectTab(id);
      return;
    }
    lastPressedId.current = id;
    setPressedId(id);
    const show = () => {
      // Whoever has pressed another one meanwhile wants that one alone.
      if (lastPressedId.current !== id) return;
      lastPressedId.current = null;
      setPressedId(null);
      if (id !== home.currentTabId) home.selectTab(id);
    };
    // Right after the next frame.
    requestAnimationFrame(() => setTimeout(show));
  };
  return [pressedId ?? home.currentTabId, press];
}
