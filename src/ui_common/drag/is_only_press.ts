/** Pixels by which a finger trembles that only presses. */
const slop = 10;

/** Pixels by which a mouse may slip in a quick press without taking anything along. */
const mouseSlip = 16;

/** Whether a pointer that has moved so far since it came down still only presses. Else it drags, swipes or scrolls. */
export function isOnlyPress(x: number, y = 0): boolean {
  return Math.hypot(x, y) < slop;
}

/** Whether a pointer has moved so little that it takes nothing along yet. A mouse may slip further than a finger. */
export function holdsStill(x: number, y: number, isMouse: boolean): boolean {
  return Math.hypot(x, y) < (isMouse ? mouseSlip : slop);
}
