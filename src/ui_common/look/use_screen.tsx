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

function currentSplit(): HingeSplit | null {
  return hingeSplitOf(window.viewport?.segments ?? []);
}

function listenToSize(changed: () => void): () => void {
  window.addEventListener('resize', changed);
  return () => window.removeEventListener('resize', changed);
}
