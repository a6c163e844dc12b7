/** In pixels. A finger that presses trembles as much. */
const slop = 10;

/** Whether a pointer that has moved so far since it came down still only presses. Else it drags, swipes or scrolls. */
export function isOnlyPress(x: number, y = 0): boolean {
  return Math.hypot(x, y) < slop;
}
