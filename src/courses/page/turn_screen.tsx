import { useEffect } from 'react';

type Turn = 'landscape' | 'portrait';

/** Older browsers have none of it, and iPhones no `lock`. */
const screenOrientation: { lock?(turn: Turn): Promise<void> } | undefined = screen.orientation;

/** Computers know `lock` too, but have nothing to turn. */
export function canTurnScreen(): boolean {
  const isHeld = matchMedia('(pointer: coarse)').matches;
  return isHeld && document.fullscreenEnabled && screenOrientation?.lock !== undefined;
}

/** False where the browser refuses. It turns only what fills the whole screen. */
export async function turnScreen(turn: Turn): Promise<boolean> {
  try {
    if (!document.fullscreenElement) await document.documentElement.requestFullscreen();
    await screenOrientation?.lock?.(turn);
    return true;
  } catch {
    await leaveFullScreen();
    return false;
  }
}

/** Whoever leaves the timetable holds the phone as before. */
export function useFreeScreenAfterwards(): void {
  useEffect(() => () => void leaveFullScreen(), []);
}

async function leaveFullScreen(): Promise<void> {
  if (document.fullscreenElement) await document.exitFullscreen().catch(() => {});
}
