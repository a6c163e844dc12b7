import { useRef, useState } from 'react';
import type { HomePageState } from './home_page.ts';

/**
 * Marks a pressed tab before its page is drawn: the page of a hidden tab is laid out anew as a whole, which takes a
 * while. The result is the tab to mark, and what a press does.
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
      // If the user has pressed another tab meanwhile, they want that one alone.
      if (lastPressedId.current !== id) return;
      lastPressedId.current = null;
      setPressedId(null);
      if (id !== home.currentTabId) home.selectTab(id);
    };
    // Runs right after the next frame.
    requestAnimationFrame(() => setTimeout(show));
  };
  return [pressedId ?? home.currentTabId, press];
}
