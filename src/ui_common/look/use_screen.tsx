import { createContext, useCallback, useContext, useEffect, useState, useSyncExternalStore } from 'react';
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

/** The small window in which something is drawn. Null: the app's own. */
export const PageWindowContext = createContext<Window | null>(null);

export function usePageWindow(): Window {
  return useContext(PageWindowContext) ?? window;
}

/** Draws again only when the answer changes. */
export function useCompactScreen(): boolean {
  const page = usePageWindow();
  const box = useContext(PageBoxContext);
  const listen = useCallback((changed: () => void) => listenToSize(page, changed), [page]);
  const read = () => isCompactScreen(box?.width ?? page.innerWidth, box?.height ?? page.innerHeight);
  return useSyncExternalStore(listen, read);
}

export function useHingeSplit(): HingeSplit | null {
  const page = usePageWindow();
  const [split, setSplit] = useState(() => currentSplit(page));
  useEffect(() => listenToSize(page, () => setSplit(currentSplit(page))), [page]);
  return split;
}

/** The window without what notches, the bar for gestures and a keyboard cover. */
export function readSafeArea(page: Window): Box {
  const style = getComputedStyle(page.document.documentElement);
  const lengthOf = (name: string) => Number.parseFloat(style.getPropertyValue(name)) || 0;
  const inset = (side: string) => lengthOf(`--cv-safe-${side}`);
  return {
    left: inset('left'),
    top: inset('top'),
    right: page.innerWidth - inset('right'),
    bottom: page.innerHeight - Math.max(inset('bottom'), lengthOf('--cv-keyboard')),
  };
}

function currentSplit(page: Window): HingeSplit | null {
  return hingeSplitOf(page.viewport?.segments ?? []);
}

function listenToSize(page: Window, changed: () => void): () => void {
  page.addEventListener('resize', changed);
  return () => page.removeEventListener('resize', changed);
}
