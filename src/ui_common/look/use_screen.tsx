import { createContext, useContext, useEffect, useState, useSyncExternalStore } from 'react';
import { type Box, type HingeSplit, hingeSplitOf, isCompactScreen } from './screen_layout.ts';

declare global {
  interface Window {
    /** The parts of the window beside a hinge. Missing in older browsers. */
    readonly viewport?: { readonly segments: readonly Box[] | null };
  }
}

interface PageBox {
  readonly width: number;
  readonly height: number;
}

/** Of a page that lies in a box of its own: it lays out as in a window of that size. */
export const PageBoxContext = createContext<PageBox | null>(null);

/** Draws again only when the answer changes. */
export function useCompactScreen(): boolean {
  const box = useContext(PageBoxContext);
  const read = () => isCompactScreen(box?.width ?? window.innerWidth, box?.height ?? window.innerHeight);
  return useSyncExternalStore(listenToSize, read);
}

export function useHingeSplit(): HingeSplit | null {
  const [split, setSplit] = useState(currentSplit);
  useEffect(() => listenToSize(() => setSplit(currentSplit)), []);
  return split;
}

/** The window without what notches, the bar for gestures and a keyboard cover. */
export function readSafeArea(): Box {
  const style = getComputedStyle(document.documentElement);
  const lengthOf = (name: string) => Number.parseFloat(style.getPropertyValue(name)) || 0;
  const inset = (side: string) => lengthOf(`--cv-safe-${side}`);
  return {
    left: inset('left'),
    top: inset('top'),
    right: window.innerWidth - inset('right'),
    bottom: window.innerHeight - Math.max(inset('bottom'), lengthOf('--cv-keyboard')),
  };
}

function currentSplit(): HingeSplit | null {
  return hingeSplitOf(window.viewport?.segments ?? []);
}

function listenToSize(changed: () => void): () => void {
  window.addEventListener('resize', changed);
  return () => window.removeEventListener('resize', changed);
}
