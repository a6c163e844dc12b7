import { useEffect, useState, useSyncExternalStore } from 'react';
import { type Box, type HingeSplit, hingeSplitOf, isCompactScreen } from './screen_layout.ts';

declare global {
  interface Window {
    /** The parts of the window beside a hinge. Missing in older browsers. */
    readonly viewport?: { readonly segments: readonly Box[] | null };
  }
}

/** Draws again only when the answer changes. */
export function useCompactScreen(): boolean {
  return useSyncExternalStore(listenToSize, () => isCompactScreen(window.innerWidth, window.innerHeight));
}

export function useHingeSplit(): HingeSplit | null {
  const [split, setSplit] = useState(currentSplit);
  useEffect(() => listenToSize(() => setSplit(currentSplit)), []);
  return split;
}

/** The window without what notches and the bar for gestures cover. */
export function readSafeArea(): Box {
  const style = getComputedStyle(document.documentElement);
  const inset = (side: string) => Number.parseFloat(style.getPropertyValue(`--cv-safe-${side}`)) || 0;
  return {
    left: inset('left'),
    top: inset('top'),
    right: window.innerWidth - inset('right'),
    bottom: window.innerHeight - inset('bottom'),
  };
}

function currentSplit(): HingeSplit | null {
  return hingeSplitOf(window.viewport?.segments ?? []);
}

function listenToSize(changed: () => void): () => void {
  window.addEventListener('resize', changed);
  return () => window.removeEventListener('resize', changed);
}
