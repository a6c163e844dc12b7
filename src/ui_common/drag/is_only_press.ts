/** In pixels. A finger that presses trembles as much. */
const slop = 10;

/** A mouse slips further in a quick press, and what it had moved would be somewhere else. */
const mouseSlip = 16;

/** Whether a pointer that has moved so far since it came down still only presses. Else it drags, swipes or scrolls. */
export function isOnlyPress(x: number, y = 0): boolean {
  return Math.hypot(x, y) < slop;
}

/** The same before something is taken along. */
export function holdsStill(x: number, y: number, isMouse: boolean): boolean {
  return Math.hypot(x, y) < (isMouse ? mouseSlip : slop);
}
