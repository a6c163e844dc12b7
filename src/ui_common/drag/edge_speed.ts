/** Of a box along one axis, in pixels. */
interface Stretch {
  readonly start: number;
  readonly end: number;
}

const widestZone = 56;
/** Pixels a second. */
const mostSpeed = 600;

/**
 * How fast a list scrolls while something is held near one of its edges, in pixels a second: back where negative. What was
 * picked up near an edge and not moved towards it scrolls nothing.
 */
export function edgeSpeed(place: number, pickedUpAt: number, { start, end }: Stretch): number {
  const zone = Math.min(widestZone, (end - start) / 4);
  const before = start + zone - place;
  const behind = place - (end - zone);
  if (before > 0 && place < pickedUpAt) return -mostSpeed * Math.min(before / zone, 1);
  if (behind > 0 && place > pickedUpAt) return mostSpeed * Math.min(behind / zone, 1);
  return 0;
}
