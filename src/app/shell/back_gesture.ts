import type { Cancel } from '../../base/time/clock.ts';
import type { OpenedPages } from './opened_pages.ts';

/** The window's history, as far as the back gesture needs it. */
export interface WindowHistory {
  push(depth: number): void;
  /** Moves by so many entries; `onMove` tells when that is done. */
  go(entries: number): void;
  /** Calls with the depth that was given to the entry now shown, 0 for the first one. */
  onMove(call: (depth: number) => void): Cancel;
}

/**
 * Gives every opened page an entry in the window's history, so that the back gesture closes the newest page
 * instead of leaving the app, and closing a page takes its entry away again.
 */
export function closePagesOnBack(pages: OpenedPages, history: WindowHistory): Cancel {
  let depth = 0;
  let moving = false;

  const follow = () => {
    if (moving) return;
    while (depth < pages.depth) history.push(++depth);
    if (depth === pages.depth) return;
    moving = true;
    history.go(pages.depth - depth);
  };

  const endListening = pages.listen(follow);
  const endMoves = history.onMove(shown => {
    const byUser = !moving;
    moving = false;
    depth = shown;
    if (byUser) pages.closeDownTo(shown);
    follow();
  });
  return () => {
    endListening();
    endMoves();
  };
}
