/** The place of a box along one axis, in pixels. */
interface Stretch {
  readonly start: number;
  readonly end: number;
}

const widestZone = 56;
/** The highest speed, in pixels a second. */
const mostSpeed = 600;

/**
 * How fast a list scrolls while something is held near one of its edges, in pixels a second: back where negative. What
 * was picked up near an edge has to be moved further towards it first.
 */
export function edgeSpeed(place: number, pickedUpAt: number, { start, end }: Stretch): number {
  const zone = Math.min(widestZone, (end - start) / 4);
  const before = Math.min(start + zone, pickedUpAt) - place;
  const behind = place - Math.max(end - zone, pickedUpAt);
  const way = behind > 0 ? behind : Math.min(-before, 0);
  return mostSpeed * Math.max(-1, Math.min(way / zone, 1));
}
