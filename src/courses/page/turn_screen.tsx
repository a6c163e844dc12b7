import { useEffect } from 'react';

type Turn = 'landscape' | 'portrait';

/** How the browser turns the screen. Older ones have nothing for it, and iPhones no `lock`. */
const screenOrientation: { lock?(turn: Turn): Promise<void> } | undefined = screen.orientation;

/** Whether the screen can be turned. Computers know `lock` too, but have nothing to turn. */
export function canTurnScreen(): boolean {
  const isHeld = matchMedia('(pointer: coarse)').matches;
  return isHeld && document.fullscreenEnabled && screenOrientation?.lock !== undefined;
}

/** Turns the screen, which works only for what fills all of it. False where the browser refuses. */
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

/** Lets the phone turn as before when the timetable is left. */
export function useFreeScreenAfterwards(): void {
  useEffect(() => () => void leaveFullScreen(), []);
}

async function leaveFullScreen(): Promise<void> {
  if (document.fullscreenElement) await document.exitFullscreen().catch(() => {});
}
