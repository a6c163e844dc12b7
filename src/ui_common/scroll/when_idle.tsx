import type { Cancel } from '../../base/time/clock.ts';
import { windowInSight } from '../own_window/own_windows.tsx';

const waiting = new Set<() => void>();
let isAsked = false;

/**
 * Milliseconds that a piece may wait. It is drawn with the next frame at the latest: what the user scrolls to must not
 * stay empty.
 */
const longestWait = 16;

/** Runs a small piece of drawing as soon as there is time for it: one by one, so that no frame has to wait for several. */
export function whenIdle(draw: () => void): Cancel {
  const piece = () => draw();
  waiting.add(piece);
  ask();
  return () => waiting.delete(piece);
}

function ask(): void {
  if (isAsked || waiting.size === 0) return;
  isAsked = true;
  windowInSight().requestIdleCallback(
    () => {
      isAsked = false;
      const [piece] = waiting;
      if (piece) {
        waiting.delete(piece);
        piece();
      }
      ask();
    },
    { timeout: longestWait },
  );
}
