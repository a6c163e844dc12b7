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
  /** Whether the page is one side of a fold, and the home page around it is in sight. */
  readonly isPane?: boolean;
}

/** The size of a page that lies in a box of its own: it is laid out as in a window of that size. */
export const PageBoxContext = createContext<PageBox | null>(null);

/** The small window in which something is drawn. Null: the app's own. */
export const PageWindowContext = createContext<Window | null>(null);

export function usePageWindow(): Window {
  return useContext(PageWindowContext) ?? window;
}

/** Whether the page is as small as on a phone. Draws again only when the answer changes. */
export function useCompactScreen(): boolean {
  const page = usePageWindow();
  const box = useContext(PageBoxContext);
  const listen = useCallback((changed: () => void) => listenToSize(page, changed), [page]);
  const read = () => isCompactScreen(box?.width ?? page.innerWidth, box?.height ?? page.innerHeight);
  return useSyncExternalStore(listen, read);
}

/** The two sides of a window with a fold. Null also for a page in a box of its own, which lies on one side. */
export function useHingeSplit(): HingeSplit | null {
  const page = usePageWindow();
  const isInBox = useContext(PageBoxContext) !== null;
  const [split, setSplit] = useState(() => currentSplit(page));
  useEffect(() => {
    const read = () => setSplit(known => sameOr(known, currentSplit(page)));
    // The window may have been folded while this was out of sight.
    read();
    return listenToFold(page, read);
  }, [page]);
  return isInBox ? null : split;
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

/** Gives the known object when nothing has changed, so that what depends on it is not drawn anew. */
function sameOr(known: HingeSplit | null, split: HingeSplit | null): HingeSplit | null {
  return JSON.stringify(known) === JSON.stringify(split) ? known : split;
}

/** Calls back when the window is folded or bent, which may leave its size as it was, or gets another size. */
function listenToFold(page: Window, changed: () => void): () => void {
  const bends = ['horizontal', 'vertical'].map(axis => page.matchMedia(`(${axis}-viewport-segments: 2)`));
  for (const bend of bends) bend.addEventListener('change', changed);
  const end = listenToSize(page, changed);
  return () => {
    for (const bend of bends) bend.removeEventListener('change', changed);
    end();
  };
}

function listenToSize(page: Window, changed: () => void): () => void {
  page.addEventListener('resize', changed);
  return () => page.removeEventListener('resize', changed);
}
